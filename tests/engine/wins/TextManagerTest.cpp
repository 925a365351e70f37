/*
 * Queues texts on a HUD object, moves frames and time on, and compares what the display signals
 * carried with what should be on screen. The fixture listens on the global hub and keeps the texts
 * in `shown` and `last`; the barrier it borrows from the signal manager tells whether texts hold
 * the game. Tests that need counting numbers or texts tied to a signal fill `main` first and then
 * call Initialize, while the others queue straight away.
 */
#include "engine/wins/TextManager.h"

#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/TextManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/templates/Template.h"
#include "tests/Fixture.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;
namespace SDF = KVR::SlotEngine::Client::SDF;
using enum TextLocationId;

namespace {

class TextManagerTest : public WorldTest {
protected:
    TextManagerTest() {
        LocalizationManager::SetLocalizationData(Culture::Invariant(), "en",
                                                 R"({"HELLO": "Hello", "LUCK": "Good luck", "WIN": "Win {0:N0}"})");
        auto& hub = SignalHub::Global();
        // A newly displayed text is added to the list in `shown`, while a refresh replaces `last`
        // alone. A counting number can thus refresh over many frames without flooding the list.
        hub.AddListener<UI::DisplayTextSignal>(_owner, [this](TextLocationId, const std::string& text) { Note(text); });
        hub.AddListener<UI::RefreshTextSignal>(_owner,
                                               [this](TextLocationId, const std::string& text) { last = text; });
        hub.AddListener<Audio::CoinCountupSoundSignal>(_owner, [this](bool on) { isCountingHeard = on; });
        // Parameter 1 is the {0} of "WIN". It takes two seconds to count, so the test that looks
        // after one second finds about half the amount.
        main->counting_text = {{.localization_id = "WIN", .param_index = 1, .time = 2000, .use_default_sound = true}};
        sdf.root = std::make_shared<SDF::Root>();
        // The definition is shared, not copied, so a test can still change `main` here, up to its
        // call of Initialize.
        sdf.root->game_modes["main"].game_definition = main;
    }
    // The body of a destructor runs before the members are destroyed, so the engine goes while the
    // strings and the owner that the listeners use still exist.
    ~TextManagerTest() override { engine.DestroyNow(); }

    void Note(const std::string& text) {
        last = text;
        shown += (shown.empty() ? "" : ", ") + text;
    }
    // Reading empties the list, so a check sees just the texts displayed since the previous one.
    std::string Shown() { return std::exchange(shown, {}); }
    static SceneObject& MakeEngine() {
        Assets::AddBundles(Assets::ContentFolder());
        return Instantiate(*Assets::LoadNow<Template>("Engine"));
    }

    // Members are initialised in the order they are declared: the engine has to come before `sdf`,
    // which is looked up in it.
    SceneObject& engine = MakeEngine();
    SlotDefinitionFile& sdf = *engine.Get<SlotDefinitionFile>();
    std::shared_ptr<SDF::SlotGameDefinition> main = std::make_shared<SDF::SlotGameDefinition>();
    KVR::SlotEngine::Client::TextManager& texts =
        SceneObject::Create("HUD").Add<KVR::SlotEngine::Client::TextManager>();
    const JobBarrier& barrier = SignalManager::Get().Barrier();
    std::string shown, last;
    bool isCountingHeard = false;
    Owner _owner;
};

}

TEST_F(TextManagerTest, EachTextStaysForItsTime) {
    // Turbo divides the times: 1000 ms last one second at 1 and half a second at 2, hence the
    // division in each Advance below.
    for (float turbo : {1.0f, 2.0f}) {
        SignalHub::Global().Dispatch<UI::SetTurboSpeedSignal>(turbo);
        texts.EnqueueTextWithDuration(1000, BB_TOP, "HELLO");
        texts.EnqueueTextWithDuration(1000, BB_TOP, "LUCK");
        texts.EnqueueText(BB_BOTTOM, "LUCK");
        bool isDone = false;
        texts.EnqueueTextWithCallback(BB_TOP, "HELLO", [&] { isDone = true; });
        Frames();
        EXPECT_EQ(Shown(), "Hello, Good luck") << "the places are independent";
        // 0.95 and then 0.1 fall on either side of the full second, so a text that leaves too
        // early or too late is caught.
        Advance(0.95 / turbo);
        EXPECT_EQ(Shown(), "");
        Advance(0.1 / turbo);
        EXPECT_EQ(Shown(), "Good luck");
        EXPECT_FALSE(isDone);
        Advance(1 / turbo);
        EXPECT_EQ(Shown(), "Hello");
        EXPECT_TRUE(isDone);
    }
}

TEST_F(TextManagerTest, NumbersCountOnFromTheLastOne) {
    texts.Initialize(sdf);
    texts.EnqueueText(BB_WINAMOUNT, "WIN", {1'000'000});
    Frames();
    EXPECT_EQ(last, "Win 0");
    Advance(1);
    EXPECT_TRUE(isCountingHeard);
    // One second of two gives just under half of 1,000,000, so the first two digits are enough and
    // the exact frame does not matter.
    EXPECT_EQ(last.substr(0, 6), "Win 49") << last;
    Advance(1.1);
    EXPECT_EQ(last, "Win 1,000,000");
    EXPECT_FALSE(isCountingHeard);

    // The second count sets out from 1,000,000, where the first ended, so two frames later the
    // text still begins with 1.
    texts.EnqueueText(BB_WINAMOUNT, "WIN", {2'000'000});
    Frames(2);
    EXPECT_EQ(last.substr(0, 5), "Win 1");
    SignalHub::Global().Dispatch<Project::TextManager::StopDisplayingTextSignal>();
    EXPECT_EQ(last, "Win 2,000,000") << "a stop jumps to the end";
    EXPECT_FALSE(isCountingHeard);

    texts.EnqueueText(BB_WINAMOUNT, "WIN", {2'000'000});
    Frames(2);
    EXPECT_FALSE(isCountingHeard) << "nothing to count";
    // Without the reset the count would set out from 2,000,000. After it the first frame shows 0
    // again.
    texts.ResetCounter("WIN");
    texts.EnqueueText(BB_WINAMOUNT, "WIN", {5});
    Frames();
    EXPECT_EQ(last, "Win 0");
}

TEST_F(TextManagerTest, TheSpinWaitsForTextsThatComeWithASignal) {
    auto spin = "KVR.SlotEngine.Client.Project.UI.SpinAllReelsSignal",
         wins = "KVR.SlotEngine.Client.Project.UI.DisplayWinsSignal";
    SDF::TextLocationParams two{.location_id = "bb_top", .localization_id = "WIN", .text_duration = 500};
    // Two values make two texts of 500 ms, one after the other. At 0.9 s both have been shown and
    // the second still holds the barrier; at 1.2 s it is free.
    two.param1 = {10, 20};
    SDF::TextLocationParams none{.location_id = "bb_top", .localization_id = "WIN"}, nowhere{.location_id = "NOWHERE"};
    none.param1.emplace();
    main->text_events = {{spin, {two}}, {wins, {none, nowhere}}};
    // Without this the numbers would count up from 0 instead of reading "Win 10" at once.
    main->counting_text.clear();
    texts.Initialize(sdf);
    auto& hub = SignalHub::Global();

    hub.Dispatch<UI::DisplayWinsSignal>();
    EXPECT_TRUE(barrier.IsFree()) << "an event without texts holds nothing";
    hub.Dispatch<UI::SpinAllReelsSignal>();
    EXPECT_EQ(barrier.Outstanding().size(), 1u);
    Advance(0.9);
    EXPECT_EQ(Shown(), "Win 10, Win 20");
    EXPECT_FALSE(barrier.IsFree());
    Advance(0.3);
    EXPECT_TRUE(barrier.IsFree());
    hub.Dispatch<UI::SpinAllReelsSignal>();
    EXPECT_TRUE(barrier.IsFree()) << "they come once";
}

TEST_F(TextManagerTest, AStopReleasesWhatTheTextsHold) {
    auto type = SignalType::Of<UI::DisplayWinsSignal>();
    for (auto* text : {"HELLO", "LUCK", "HELLO"}) {
        texts.EnqueueTextWithDuration(60'000, BB_TOP, text);
        // The wait belongs to the text queued just before, so it is attached after each one. Three
        // texts for one signal type make one entry with a count of 3.
        texts.AttachWaitEvent(type);
    }
    // At turbo 0 the texts stand still: 100 seconds pass and not even the first text of 60 seconds
    // is over.
    SignalHub::Global().Dispatch<UI::SetTurboSpeedSignal>(0);
    Advance(100);
    EXPECT_EQ(barrier.Outstanding().front().count, 3) << "the game is held";
    SignalHub::Global().Dispatch<Project::TextManager::StopDisplayingTextSignal>();
    EXPECT_TRUE(barrier.IsFree());
    EXPECT_EQ(last, "Hello");
}

TEST_F(TextManagerTest, ACallbackMayQueueATextAnywhere) {
    texts.EnqueueText(BB_TOP, "HELLO");
    // The callback runs while the manager is at work on one place and adds to another. The text it
    // queues has no duration, so its wait must be released within the three frames.
    texts.EnqueueTextWithCallback(WHEEL_WINAMOUNT, "HELLO", [this] {
        texts.EnqueueText(BB_TOP, "LUCK");
        texts.AttachWaitEvent(SignalType::Of<UI::DisplayWinsSignal>());
    });
    Frames(3);
    EXPECT_EQ(Shown(), "Hello, Hello, Good luck");
    EXPECT_TRUE(barrier.IsFree());
}
