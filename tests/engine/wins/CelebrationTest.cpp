/*
 * Drives the celebration of a win through its controller and the global signals, and checks how
 * its tier is chosen and when it starts, mutes the machine, is held back and ends. The shared
 * fixture loads a machine, notes "over" whenever a celebration finishes, and keeps the latest mute
 * signal. Tests then call OnSpinEnd, move the time on and read the notes; reading empties them, so
 * each check sees what came since the one before. The short celebration builds its own machine,
 * because its template has to be registered before loading.
 */
#include "engine/core/api/Engine.h"
#include "engine/hud/popups/SlotPopups.h"
#include "engine/wins/WinAnimationsController.h"
#include "tests/engine/wins/WinMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;
using namespace KVR::SlotEngine::Client::Animations::Win;

namespace {

class CelebrationTest : public WorldTest {
protected:
    static constexpr double ReelsInSight = 1.3; // before a large win covers them

    CelebrationTest() {
        machine.Load();
        wins.OnFinishedAnimating.Subscribe(machine.Listener(), [this] { machine.Note("over"); });
        hub.AddListener<API::TempMuteAllAudio>(machine.Listener(), [this](bool mute) { isMuted = mute; });
    }
    WinMachine machine{*this};
    SignalHub& hub = SignalHub::Global();
    // This is bound once the machine exists but before the constructor's body loads it, so it
    // relies on loading to keep the same controller.
    IWinAnimationsController& wins = *Engine::Get().WinAnimationsController;
    bool isMuted = false;
};

}

TEST_F(CelebrationTest, TheTierFollowsFromTheWin) {
    struct Case {
        int64_t win, bet;
        WinAnimationType type;
    };
    using enum WinAnimationType;
    // The cases sit on the edges of win / bet: up to 1 is small, below 3 medium, below 7 big,
    // below 50 mega, and from 50 on legendary. With 299 against 100 it is still medium, with 300
    // big. A bet of zero counts as legendary instead of being divided by.
    for (auto& [win, bet, type] : {Case{100, 100, Small},
                                   {101, 100, Medium},
                                   {299, 100, Medium},
                                   {300, 100, Big},
                                   {699, 100, Big},
                                   {700, 100, Mega},
                                   {4999, 100, Mega},
                                   {5000, 100, Legendary},
                                   {1, 0, Legendary}})
        EXPECT_EQ(WinAnimationsController::TypeOf(win, bet), type) << win;
    EXPECT_EQ(WinAnimationsController::TypeOf(WinTypes::None), Small);
    EXPECT_EQ(WinAnimationsController::TypeOf(WinTypes::LegendaryWin), Legendary);
}

TEST_F(CelebrationTest, EndsByItselfAndKeepsTheMachineQuietMeanwhile) {
    // A win of zero is reported as finished within the call itself, whatever tier is passed, and
    // mutes nothing.
    wins.OnSpinEnd(0, WinTypes::BigWin, 100);
    EXPECT_EQ(machine.Heard(), "over") << "nothing was won";
    EXPECT_FALSE(isMuted);
    wins.OnSpinEnd(1000, WinTypes::BigWin, 100);
    Advance(ReelsInSight - 0.1);
    EXPECT_TRUE(wins.IsAnimating());
    EXPECT_FALSE(isMuted || Scene::FindByType<WinAnimation>()) << "the winning symbols are seen and heard first";
    Advance(0.2);
    EXPECT_TRUE(isMuted && Scene::FindByType<WinAnimation>());
    // The checks fall 5.4 and 7.4 seconds after the spin, so the whole celebration has to end
    // between the two, and the sound has to come back with it.
    Advance(4);
    EXPECT_EQ(machine.Heard(), "");
    Advance(2);
    EXPECT_EQ(machine.Heard(), "over");
    EXPECT_FALSE(wins.IsAnimating());
    EXPECT_FALSE(isMuted);
}

// The mute follows the music setting even in the middle of a celebration, in both directions.
TEST_F(CelebrationTest, WithoutMusicTheMachineIsHeard) {
    hub.Dispatch<API::EnableMusicSignal>(false);
    wins.OnSpinEnd(1000, WinTypes::BigWin, 100);
    Advance(ReelsInSight + 0.5);
    EXPECT_FALSE(isMuted);
    hub.Dispatch<API::EnableMusicSignal>(true);
    EXPECT_TRUE(isMuted);
    hub.Dispatch<API::EnableMusicSignal>(false);
    EXPECT_FALSE(isMuted);
}

TEST_F(CelebrationTest, FastAutoSpinsCutItShort) {
    hub.Dispatch<API::SetFastAutoSpinEnabled>(true);
    for (bool isAutoSpin : {false, true}) {
        wins.IsAutoSpin = isAutoSpin;
        wins.OnSpinEnd(1000, WinTypes::BigWin, 100);
        // Only the fast setting together with an auto spin cuts it short. After 2.1 seconds the
        // animation has then stopped but the end is not yet reported; that comes by 2.8 seconds.
        Advance(ReelsInSight + 0.8);
        EXPECT_EQ(wins.IsAnimating(), !isAutoSpin);
        EXPECT_EQ(machine.Heard(), "");
        Advance(0.7);
        EXPECT_EQ(machine.Heard(), isAutoSpin ? "over" : "");
        // The celebration that was not cut short runs on to its end here, and its note is thrown
        // away so that it does not leak into the next round of the loop.
        Advance(6);
        machine.Heard();
    }
}

TEST_F(CelebrationTest, WaitsUntilNothingHoldsIt) {
    auto win = [this] { wins.OnSpinEnd(1000, WinTypes::SmallWin, 100); };
    // Blocks are counted: two of them need two releases. The third release further down is one too
    // many and must not keep the win from finishing.
    wins.BlockAnimations(true);
    wins.BlockAnimations(true);
    win();
    wins.BlockAnimations(false);
    Advance(3);
    EXPECT_EQ(machine.Heard(), "") << "blocked twice";
    wins.BlockAnimations(false);
    wins.BlockAnimations(false);
    Advance(3);
    EXPECT_EQ(machine.Heard(), "over");

    // Unlike blocks, pauses are not counted, so a single false ends both.
    for (bool pause : {true, true, false})
        hub.Dispatch<API::PauseSlotSignal>(pause);
    win();
    Advance(3);
    EXPECT_EQ(machine.Heard(), "over") << "pauses that overlap are one";

    // After free spins have been entered, ending a pause is not enough to let the win go on. It
    // waits for the summary popup, and a report that this popup does not exist has to release it
    // too, or the win would hang.
    hub.Dispatch<API::OnEnterFreeSpinsSignal>(0, "free_spins", 8);
    hub.Dispatch<API::PauseSlotSignal>(true);
    hub.Dispatch<API::PauseSlotSignal>(false);
    win();
    Advance(3);
    EXPECT_EQ(machine.Heard(), "") << "until the free spins are over";
    Engine::Get().PopupManager->OnPopupNotFound.OnNext(&ClassInfo::Of<Popups::FreeSpinsWinSummaryPopup>());
    Advance(3);
    EXPECT_EQ(machine.Heard(), "over");

    // The same hold is set up again, but initializing a machine has to drop it: no popup is
    // reported this time and the win still finishes.
    hub.Dispatch<API::OnEnterFreeSpinsSignal>(0, "free_spins", 8);
    Engine::Get().Initialize(0, "Bare"); // another machine
    hub.Dispatch<API::PauseSlotSignal>(true);
    hub.Dispatch<API::PauseSlotSignal>(false);
    Frames(10);
    win();
    Advance(3);
    EXPECT_EQ(machine.Heard(), "over");
}

TEST_F(CelebrationTest, OneThatIsReplacedEndsWithItsSound) {
    hub.Dispatch<API::SetFastAutoSpinEnabled>(true);
    wins.IsAutoSpin = true;
    wins.OnSpinEnd(100'000, WinTypes::LegendaryWin, 100);
    Advance(ReelsInSight + 0.8); // cut to its result
    // The handler's sound source is kept by reference across both wins, so it has to outlive the
    // first celebration.
    auto& source = *Scene::FindByType<WinAnimationsAudioHandler>()->Get<SoundSource>();
    auto music = source.Clip();
    // Without this, the comparison of clips below could pass although the first win never had any
    // music.
    ASSERT_TRUE(music);
    // The replaced win reports its end inside this call, and the new one reports its own later, so
    // there is one "over" for each win.
    wins.OnSpinEnd(50, WinTypes::SmallWin, 100);
    EXPECT_EQ(machine.Heard(), "over");
    EXPECT_NE(source.Clip(), music);
    Advance(5);
    EXPECT_EQ(machine.Heard(), "over");
}

using ShortCelebrationTest = WorldTest;

TEST_F(ShortCelebrationTest, EndsByItself) {
    WinMachine machine(*this);
    // The end falls between 0.7 and 0.9 seconds, so the wait time of 0.8 decides, although the
    // minimum play time is longer.
    machine.bundles.Add("bare/templates/Bare/WinAnimations/SmallWin.json",
                        R"({"WinAnimation": {"Type": "Small", "waitTime": 0.8, "minPlayTime": 1}})");
    machine.Load();
    auto& wins = *Engine::Get().WinAnimationsController;
    wins.OnFinishedAnimating.Subscribe(machine.Listener(), [&] { machine.Note("over"); });
    wins.OnSpinEnd(50, WinTypes::SmallWin, 100);
    Advance(0.7);
    EXPECT_EQ(machine.Heard(), "");
    Advance(0.2);
    EXPECT_EQ(machine.Heard(), "over");
}
