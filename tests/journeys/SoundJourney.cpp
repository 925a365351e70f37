// A machine as the player hears it, from its tile back to the lobby. The recordings stay in build/journeys.
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "engine/core/signals/API.h"
#include "engine/wins/WinAnimation.h"
#include "runtime/sound/Sound.h"
#include "runtime/ui/CanvasGroup.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;

namespace {

// Runs the test body twice, once with the player's music on and once with it off. The base class
// plays the machine, while a routine started in SetUp listens frame by frame and reports silence
// at any point of the journey.
class SoundJourney : public RoadJourney, public testing::WithParamInterface<bool> {
protected:
    void SetUp() override {
        RoadJourney::SetUp();
        Get<App::IUserSettingsDataManager>().MusicEnabled.Set(hasMusic);
        SignalHub::Global().AddListener<Project::API::ReelsSpinningSignal>(_ears,
                                                                           [this](bool turn) { _reelsTurn = turn; });
        StartRoutine(_ears, Listen());
        std::filesystem::create_directories("build/journeys");
        // The parameter is part of the name, so the second run does not overwrite the recording of
        // the first.
        Sound::RecordTo(fmt::format("build/journeys/machine-with{}-music.wav", hasMusic ? "" : "out"));
    }
    void TearDown() override {
        Sound::RecordTo("");
        RoadJourney::TearDown();
    }

    void Play(std::string_view kind) {
        Spin(kind);
        WaitUntil("it spins", [this] { return IsSpinning(); });
        WaitForTheEnd();
        Advance(8); // it is celebrated and paid
    }

    // How loud the next seconds are on average, in decibels.
    double Level(int seconds) {
        double sum = 0;
        const int frames = int(seconds / FrameTime);
        for (int i = 0; i < frames; ++i) {
            Frames();
            sum += Sound::Loudness();
        }
        // The loudness is averaged before it becomes decibels: a mean of 0.5 gives about -6.
        // Complete silence would give minus infinity.
        return 20 * std::log10(sum / frames);
    }

    const bool hasMusic = GetParam();

private:
    Routine Listen() {
        constexpr double LongestSilence = 0.8; // seconds
        constexpr float Silence = 0.012f;      // of full volume
        for (double heardAt = Time::Now();; co_await EndOfFrame()) {
            const std::string happens = WhatHappens();
            // The clock of silence starts again when there is sound, but also when nothing happens
            // that ought to be heard.
            if (happens.empty() || Sound::Loudness() > Silence) heardAt = Time::Now();
            if (Time::Now() - heardAt < LongestSilence) continue;
            ADD_FAILURE() << "silence while " << happens;
            // Without this a long silence would fail on every frame. Now it is reported once per
            // 0.8 seconds.
            heardAt = Time::Now();
        }
    }

    std::string WhatHappens() {
        if (_reelsTurn) return "reels turn";
        for (auto* win : Scene::FindAllByType<Animations::Win::WinAnimation>())
            if (win->Object().Get<CanvasGroup>()->Alpha() > 0.5f) return win->Object().Name() + " is shown";
        const std::optional<int64_t> coins = CoinsOnScreen();
        // The new number is stored and compared with the old one in one step, so each change
        // prolongs the counting by 0.2 seconds. While reels turn or a win is shown this line is
        // not reached, and a change made meanwhile is noticed afterwards.
        if (std::exchange(_coins, coins) != coins) _countedAt = Time::Now();
        if (Time::Now() - _countedAt < 0.2) return "the balance counts";
        return hasMusic && Get<App::ISlotMachineManager>().IsInMachine().Value() ? "the machine waits" : "";
    }

    bool _reelsTurn = false;
    std::optional<int64_t> _coins;
    double _countedAt = -1;
    // Declared last and therefore destroyed first, before the fields that the listener and the
    // routine use.
    Owner _ears;
};

INSTANTIATE_TEST_SUITE_P(, SoundJourney, testing::Bool(),
                         [](auto& music) { return music.param ? "WithMusic" : "WithoutMusic"; });

}

TEST_P(SoundJourney, SomethingIsHeardWhereverSomethingHappens) {
    constexpr double LargestStep = 3; // decibels, from the lobby's music to the machine's
    Advance(3);                       // the welcome's coins have landed
    const double lobby = Level(8);
    Open();
    Advance(8); // the intro's tune is over
    Play("lose");
    if (hasMusic) EXPECT_NEAR(Level(8), lobby, LargestStep);
    for (auto win : {"small", "big", "mega"})
        Play(win);
    Spin("free_spins");
    ClosePopup("won");
    ClosePopup("summary");
    Advance(10);
    GoHome();
    Advance(3);
}
