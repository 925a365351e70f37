// The popups inside a machine: the spin waits for them, and goes on whatever happens to them.
#include "engine/core/api/Engine.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/hud/popups/PopupManager.h"
#include "engine/hud/popups/SlotPopups.h"
#include "engine/hud/popups/SlotUtils.h"
#include "tests/engine/hud/HudMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;
using namespace KVR::SlotEngine::Client::Popups;

namespace {

// Keeps a log of what a popup does to the rest of the machine. API events and signals are turned
// into short notes, and Heard() returns them joined by commas. The tests rely on each call giving
// only the notes made since the previous one, so a bare Heard() serves to drop what is of no
// interest.
class PopupsTest : public WorldTest {
protected:
    // "hold" and "go" stand for the two values of PauseSlotSignal, a shown popup is noted by its
    // class name and a missing one as "no" and its name. The expected strings below therefore
    // check the order of the events as well as their presence.
    PopupsTest() {
        machine.api.OnCollectBonus.Subscribe(machine.owner, [this](Unit) { machine.Note("collect"); });
        machine.api.OnPopupShow.Subscribe(machine.owner,
                                          [this](const Ref<Popup>& popup) { machine.Note(popup->Class().Name()); });
        machine.api.OnPopupHide.Subscribe(machine.owner, [this](const Ref<Popup>&) { machine.Note("hidden"); });
        machine.api.OnPopupNotFound.Subscribe(machine.owner,
                                              [this](PopupType type) { machine.Note("no " + type->Name()); });
        machine.Listen<API::PauseSlotSignal>([](bool pause) { return std::string(pause ? "hold" : "go"); });
    }

    // Sets OnShow and OnHide on the settings it is given, so callbacks that a caller put there are
    // replaced. The default argument is evaluated at each call, so two popups shown without
    // settings don't share one object. The half second at the end gives the popup time to appear
    // before the test looks.
    template <class P>
    void Show(const std::string& note, std::shared_ptr<PopupSettings> settings = std::make_shared<PopupSettings>()) {
        settings->OnShow = [this, note] { machine.Note(note + " shows"); };
        settings->OnHide = [this, note] { machine.Note(note + " closed"); };
        popups.ShowPopup<P>(settings);
        Advance(0.5);
    }
    bool IsDimmed() const { return machine.Shows("Dark"); }

    // Has to stay above popups: members are built in the order of declaration, and the engine is
    // asked for its PopupManager only once the machine exists. The cast to a reference throws if
    // the engine holds another kind of manager.
    HudMachine machine{*this};
    Popups::PopupManager& popups = dynamic_cast<Popups::PopupManager&>(*Engine::Get().PopupManager);
};

// A bare JSON member without braces, because Game() puts it inside the object of a game. The 2
// rounds are the "2" that the enter popup has to show.
constexpr auto FreeSpins = R"("bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 2}])";

}

TEST_F(PopupsTest, FreeSpinsAreAnnouncedAndSummedUp) {
    // The main game wins nothing but awards two free games. They win 150 and 200, which make the
    // 350 of the round and of the summary.
    machine.answers = {Round(350, Game(0, "main", FreeSpins) + "," + Game(150, "free") + "," + Game(200, "free"))};
    machine.Tap("Spin");
    // Waits up to 10 seconds in small steps and stops at the first one that shows the popup. If it
    // never comes, the checks below fail instead of the test hanging.
    for (int i = 0; i < 100 && !machine.Shows("FreeSpinsEnterPopup"); ++i)
        Advance(0.1);
    // Nobody taps for five seconds, so a popup that let go of the spin by itself would add a "go"
    // to the notes.
    Advance(5);
    EXPECT_EQ(machine.Heard(), "hold, FreeSpinsEnterPopup") << "the spin waits for the player";
    EXPECT_EQ(machine.Find("FreeSpinsEnterPopup").FindByName("Amount")->Get<Text>()->GetText(), "2");
    EXPECT_TRUE(IsDimmed());
    machine.Tap("Button");
    Advance(0.5);
    // The spin is released before the popup reports that it is hidden.
    EXPECT_EQ(machine.Heard(), "go, hidden");
    EXPECT_FALSE(IsDimmed());
    EXPECT_TRUE(machine.Shows("Stop")) << "the button of free spins";

    for (int i = 0; i < 300 && !machine.Shows("FreeSpinsWinSummaryPopup"); ++i)
        Advance(0.1);
    Advance(0.5);
    EXPECT_EQ(machine.TextOf("Total"), "350");
    machine.Tap("Button");
    machine.Tap("Button"); // in a hurry
    Advance(3);
    // Two taps, yet one "collect" and one "hidden": the second tap must not pay or close anything
    // again.
    EXPECT_EQ(machine.Heard(), "hold, FreeSpinsWinSummaryPopup, collect, go, hidden");
    EXPECT_TRUE(machine.Shows("Spin"));
    EXPECT_EQ(machine.manager.State(), SignalManagerState::IDLE);
}

// A round restored with IsReadyToCollect goes straight to its summary: the enter popup isn't among
// the notes, although the recovered data still holds the award of free spins.
TEST_F(PopupsTest, WhoLeftBeforeCollectingIsAskedAgain) {
    RecoveryData round;
    round.recoveryRawData = {
        Round(350, Game(0, "main", FreeSpins) + "," + Game(150, "free") + "," + Game(200, "free"))};
    round.IsReadyToCollect = true;
    machine.api.RecoverMachine(nullptr, round, {}, 0);
    // Sent by hand after RecoverMachine, as the recovered round is taken up when the machine
    // reports that it is loaded.
    SignalHub::Global().Dispatch<API::MachineLoadedSignal>(*machine.engine.Get<SlotDefinitionFile>());
    Advance(0.5);
    EXPECT_EQ(machine.TextOf("Total"), "350");
    machine.Tap("Button");
    Advance(1);
    EXPECT_EQ(machine.Heard(), "hold, FreeSpinsWinSummaryPopup, collect, go, hidden");

    // An ordinary spin afterwards shows that the recovery left nothing behind. If something still
    // held the spin, the state would not return to IDLE, and the message of the last check names
    // what the barrier waits for.
    machine.answers = {Round(7, Game(7))};
    machine.Tap("Spin");
    Advance(10);
    EXPECT_EQ(machine.spins, 1);
    EXPECT_EQ(machine.manager.State(), SignalManagerState::IDLE);
    EXPECT_TRUE(machine.manager.IsNotWaiting()) << machine.manager.Barrier().Describe();
}

// Each case sends an event whose popup can't be shown and compares the complete notes. Those that
// start with "hold" must also contain "go", or the spin would stand still for good.
TEST_F(PopupsTest, AMissingPopupHoldsNothing) {
    machine.Listen<API::SelectBonusChoiceSignal>([](int, int index) { return fmt::format("choice {}", index); });
    auto& hub = SignalHub::Global();
    struct Case {
        const char* what;
        std::function<void()> event;
        const char* heard;
    };
    // An empty result leads to the popup for an exit without a win, not to the summary. It is
    // still collected, as the "collect" in that case shows.
    auto lost = std::make_shared<KVR::SlotEngine::Client::SDF::SpinResult>();
    for (auto& [what, event, heard] : std::vector<Case>{
             {"no model for more free spins",
              [&] { hub.Dispatch<API::FreeSpinsRetriggerSignal>(0, std::string("free"), 3); },
              "hold, go, no FreeSpinsExtraPopup"},
             {"no summary: what was won is collected all the same",
              [&] { hub.Dispatch<API::OnExitFreeSpinsSignal>(0, std::string("main"), lost); },
              "hold, collect, go, no FreeSpinsNoWinExitPopup"},
             {"a jackpot without a popup",
              [&] { hub.Dispatch<API::JackpotWonSignal>(std::string("JACKPOT_1_BALANCE"), 5); },
              "hold, no JackpotPopupModel, go"},
             {"no choices to show: the first",
              [&] {
                  // Two default choices are enough: with no popup to ask the player, index 0 is
                  // selected, and only then does the spin go on.
                  hub.Dispatch<API::RequestBonusChoiceSignal>(
                      0, std::vector<KVR::SlotEngine::Client::SDF::SubGameChoice>(2));
              },
              "hold, choice 0, go"},
             {"no template", [&] { popups.ShowPopup(&ClassInfo::Of<Popup>(), std::make_shared<PopupSettings>()); },
              "no Engine.Popup"},
         }) {
        // Heard() empties the notes at the end of each pass, so a case starts with none left from
        // the one before.
        event();
        Frames(3);
        EXPECT_EQ(machine.Heard(), heard) << what;
    }
}

// The same request as in the test above, but with a callback set by the app. No "choice 0" may be
// noted: the engine lifts its pause and doesn't select in the app's place.
TEST_F(PopupsTest, AChoiceThatTheAppOffersIsLeftToIt) {
    machine.Listen<API::SelectBonusChoiceSignal>([](int, int index) { return fmt::format("choice {}", index); });
    machine.api.requestBonusChoiceCallback = [](int, const auto&) {};
    SignalHub::Global().Dispatch<API::RequestBonusChoiceSignal>(
        0, std::vector<KVR::SlotEngine::Client::SDF::SubGameChoice>(2));
    Frames(3);
    EXPECT_EQ(machine.Heard(), "hold, go");
}

TEST_F(PopupsTest, TheSpinGoesOnWhenNoPopupHoldsIt) {
    SignalHub::Global().Dispatch<API::OnEnterFreeSpinsSignal>(0, std::string("free"), 3);
    ASSERT_TRUE(machine.Await("FreeSpinsEnterPopup"));
    machine.Heard();
    // Comes while the first popup is still open. The missing popup must not release the spin that
    // the open one holds, so there is no "go" here; it comes once the button of the first is
    // tapped.
    SignalHub::Global().Dispatch<API::RespinsAwardedSignal>(2); // the main game has no model for it
    EXPECT_EQ(machine.Heard(), "hold, no RespinsEnterPopup");
    machine.Tap("Button");
    Advance(0.5);
    EXPECT_EQ(machine.Heard(), "go, hidden");
}

// Popups lie in a stack. A new one covers the last without closing it, and closing the upper one
// brings the lower one back with the content it had.
TEST_F(PopupsTest, OnlyTheLastOneIsSeen) {
    auto message = std::make_shared<MessagePopup::Settings>();
    message->Title = "Below";
    Show<MessagePopup>("first", message);
    Show<RespinsEnterPopup>("second");
    EXPECT_FALSE(machine.Shows("MessagePopup"));
    machine.Tap("Button");
    Advance(0.5);
    // "first closed" is absent, since being covered isn't being closed. On its return the first
    // popup runs OnShow again, but OnPopupShow isn't raised a second time, so no second
    // "MessagePopup" follows.
    EXPECT_EQ(machine.Heard(),
              "first shows, MessagePopup, second shows, RespinsEnterPopup, second closed, hidden, first shows");
    EXPECT_TRUE(machine.Shows("MessagePopup"));
    EXPECT_EQ(machine.Find("Title").Find("Label")->Get<Text>()->GetText(), "Below");

    // Unloading takes the open popup away without OnHide and without OnPopupHide, hence the empty
    // notes.
    machine.api.UnloadAllMachines();
    Frames(2);
    EXPECT_FALSE(machine.Shows("MessagePopup"));
    EXPECT_EQ(machine.Heard(), "") << "nobody has closed it";

    // If the stack outlived its machine, closing the third popup would bring back the first and
    // add "first shows" to the notes.
    machine.Load();
    machine.Heard();
    Show<RespinsEnterPopup>("third");
    machine.Tap("Button");
    Advance(0.5);
    EXPECT_EQ(machine.Heard(), "third shows, RespinsEnterPopup, third closed, hidden") << "in the next machine";
}

TEST_F(PopupsTest, ItsOwnSoundSilencesTheMachine) {
    machine.Listen<API::TempMuteAllAudio>([](bool mute) { return std::string(mute ? "silence" : "sound"); });
    // The clip is made of seconds * 1000 samples at 1000 per second, so 0.5 gives 500 samples and
    // ends within the second that is advanced, while 60 is still playing when the button is
    // tapped.
    auto show = [this](double seconds) {
        auto& model = SceneObject::Create("Model").Add<PopupModel>();
        model.Sound = SoundClip::Create("fanfare", 1, 1000, std::vector<int16_t>(std::size_t(seconds * 1000)));
        model.MuteSlotAudio = true;
        auto settings = std::make_shared<PopupSettings>();
        settings->Model = &model;
        popups.ShowPopup<FreeSpinsNoWinExitPopup>(settings);
        Advance(1);
    };
    show(0.5);
    EXPECT_EQ(machine.Heard(), "silence, FreeSpinsNoWinExitPopup, sound") << "as long as it lasts";
    // The first popup hasn't been closed, so this one is shown over it. The single "hidden"
    // belongs to the tap below, which also has to bring the sound back long before the clip ends.
    show(60);
    machine.Tap("Button");
    Advance(0.5);
    EXPECT_EQ(machine.Heard(), "silence, FreeSpinsNoWinExitPopup, sound, hidden") << "or until it is closed";
}

TEST_F(PopupsTest, AMachineBringsItsOwnBehindACurtain) {
    SignalHub::Global().Dispatch<API::GetPopupModelByModeSignal>(0, std::string("free"),
                                                                 std::string("RespinEnterPopupModel"), nullptr);
    // The two checks lie on either side of the change: at 0.9 seconds the curtain still hides the
    // machine's own popup, at 1.2 it is gone and the popup is seen.
    Advance(0.9);
    EXPECT_TRUE(machine.Shows("Curtain"));
    EXPECT_FALSE(machine.Shows("Own"));
    Advance(0.3);
    EXPECT_FALSE(machine.Shows("Curtain"));
    EXPECT_TRUE(machine.Shows("Own"));
}

// The second jackpot covers the first after half a second. The first must later start from the
// beginning instead of going on from where it was covered, so both are measured with the same
// times.
TEST_F(PopupsTest, AJackpotsOwnAnimationIsSeenWholeAfterAnotherOne) {
    auto& model = SceneObject::Create("Model").Add<JackpotPopupModel>();
    model.WinningPrefab = &SceneObject::Create("Dragon");
    for (int64_t reward : {5, 7}) {
        auto settings = std::make_shared<JackpotPopup::Settings>();
        settings->Model = &model;
        settings->Reward = reward;
        Show<JackpotPopup>("", settings);
    }
    // The last one shown lies on top, so 7 is seen before 5. Each gets 1.5 seconds to bring its
    // amount to full size and 2.2 more to end by itself, without a tap.
    for (auto* amount : {"7", "5"}) {
        Advance(1.5);
        ASSERT_TRUE(machine.Shows("Skeleton/Amount")) << amount;
        EXPECT_EQ(machine.TextOf("Skeleton/Amount"), amount);
        EXPECT_NEAR(machine.Find("Skeleton/Amount").LocalScale().x, 1, 0.01);
        // The prefab may be there just once, even for the 5, which has been shown two times.
        EXPECT_EQ(machine.Find("Skeleton/Animation").ChildCount(), 1);
        Advance(2.2);
    }
    EXPECT_FALSE(machine.Shows("JackpotPopup"));
}

TEST_F(PopupsTest, ThePlayerChooses) {
    auto settings = std::make_shared<ChoicesPopup::Settings>();
    // Two of the modes end in a number and get a button. "bonus x" has none and is left out, so
    // three choices make two buttons.
    for (const char* mode : {"bonus 2", "bonus 1", "bonus x"}) {
        KVR::SlotEngine::Client::SDF::SubGame game;
        game.game_mode = mode;
        settings->Choices.push_back({{game}});
    }
    auto& model = SceneObject::Create("Model").Add<ChoicesPopupModel>();
    for (auto* picture : {"ball-red", "ball-blue"})
        model.CoicesImages.push_back(Assets::LoadNow<Sprite>(picture));
    settings->Model = &model;
    settings->SelectionCallback = [this](int index) { machine.Note(fmt::format("{}", index)); };
    Show<ChoicesPopup>("choice", settings);
    auto buttons = machine.Find("Choices").GetAllInChildren<Button>();
    ASSERT_EQ(buttons.size(), 2u) << "the third has no number";
    machine.Heard();
    // Both buttons are clicked before any time passes. Only the first click may reach
    // SelectionCallback, so a single index is noted ahead of the closing.
    buttons[0]->Click();
    buttons[1]->Click();
    Advance(0.5);
    EXPECT_EQ(machine.Heard(), "1, choice closed, hidden");
}

// The multiplier picks the layout. With 1 the model's own layout is used even if a submodel
// exists; with 2 the submodel of type WithMultiplier takes over, and without such a submodel the
// model's own layout remains.
TEST_F(PopupsTest, ASummaryFitsWhatWasWon) {
    struct Case {
        int64_t multiplier;
        bool hasSubmodel;
        const char* layout;
    };
    for (auto& [multiplier, hasSubmodel, layout] :
         {Case{1, true, "WinAndSpinsNumber"}, Case{2, true, "WithMultiplier"}, Case{2, false, "WinAndSpinsNumber"}}) {
        auto& model = SceneObject::Create("Model").Add<FreeSpinWinLosePopupModel>();
        auto& other = SceneObject::Create("Other").Add<FreeSpinWinLosePopupModel>();
        other.PopupType = ModeExitPopupType::WithMultiplier;
        if (hasSubmodel) model.Submodels.push_back(&other);
        model.multiplierAmount.SetNumber(multiplier);
        auto settings = std::make_shared<PopupSettings>();
        settings->Model = &model;
        Show<FreeSpinsWinSummaryPopup>("", settings);
        EXPECT_TRUE(machine.Shows(layout)) << multiplier;
        // Closes the summary before the next pass, which would otherwise show its popup on top of
        // this one.
        machine.Tap("Button");
        Advance(0.5);
    }
}

TEST(SlotUtilsTest, JackpotsHavePopupsAndFlyingObjects) {
    EXPECT_EQ(SlotUtils::GetJackpotPopupName(TextLocationId::MINOR_JACKPOT_COLLECTION), "MinorJackpotPopupModel");
    EXPECT_EQ(SlotUtils::GetJackpotPopupName(TextLocationId::JACKPOT_8_BALANCE), "Jackpot8PopupModel");
    // A location that belongs to no jackpot gives an empty name.
    EXPECT_EQ(SlotUtils::GetJackpotPopupName(TextLocationId::BB_TOP), "");
    EXPECT_EQ(SlotUtils::GetCollectionFlyingObjectName(TextLocationId::JACKPOT_1_BALANCE), "jackpot1");
    EXPECT_TRUE(SlotUtils::IsJackpotPopupName("GenericJackpotPopupModel"));
    EXPECT_FALSE(SlotUtils::IsJackpotPopupName("FreeSpinIntroPopupModel"));
}
