// What the player reads and presses.
#include "engine/core/signals/Paytable.h"
#include "engine/hud/SimpleButton.h"
#include "engine/hud/SpinButtonManager.h"
#include "game/Sight.h"
#include "runtime/core/Random.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Template.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Dropdown.h"
#include "tests/engine/hud/HudMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// The fixture for the tests of the HUD. googletest builds it anew for each test, so the machine's
// answers, notes and count of spins start fresh, while the hub it refers to is the global one.
class HudTest : public WorldTest {
protected:
    void Expect(std::string_view what, std::string_view text, const std::string& shown) {
        EXPECT_EQ(machine.TextOf(text), shown) << what << ": " << text;
    }
    // Until the player could spin again.
    void PlayOn() {
        // At most 200 steps of 0.1, which is 20 seconds. The loop gives up without failing, so a
        // machine that hangs shows in what the caller expects next.
        for (int i = 0; i < 200 && machine.manager.State() != SignalManagerState::IDLE; ++i)
            Advance(0.1);
        Advance(0.1);
    }

    HudMachine machine{*this};
    SignalHub& hub = SignalHub::Global();
};

}

// The bets are 100, 500 and 1000 with the indices 0 to 2. Each case starts from the bet that the
// one before it left, so the order of the table matters.
TEST_F(HudTest, TheBetGoesUpAndDown) {
    machine.Listen<API::BetChangedSignal>([](int64_t bet, int index) { return fmt::format("{}#{}", bet, index); });
    machine.Listen<API::QualifyingBetSignal>([](const KVR::SlotEngine::Client::SDF::PrizeData&, bool enabled) {
        return std::string(enabled ? "qualifies" : "too low");
    });
    struct Case {
        std::string_view what;
        std::function<void()> action;
        std::string_view bet, heard;
    };
    auto tap = [this](const char* name) { return [this, name] { machine.Tap(name); }; };
    // The buttons announce the bet even when it stays the same, "100#0", while the app's own calls
    // do not. Whether it qualifies is heard just when the answer changes: 500 to 100 gives "too
    // low", and 100 once more gives nothing.
    for (auto& [what, action, bet, heard] : std::vector<Case>{
             {"one step up", tap("More"), "500", "500#1, qualifies"},
             {"and down", tap("Less"), "100", "100#0, too low"},
             {"not below the first", tap("Less"), "100", "100#0"},
             {"the most", tap("Max"), "1000", "1000#2, qualifies"},
             {"not above the last", tap("More"), "1000", "1000#2"},
             {"the app's choice", [this] { machine.api.SetBetIndex(0); }, "100", "too low"},
             {"beyond the list: the most", [this] { machine.api.SetBetIndex(2147483647); }, "1000", "qualifies"},
             {"new steps keep it",
              [this] {
                  // The amount counts before the place: 1000 was the third step and is now the
                  // first, and it stays. In the next case 1000 is missing, so the bet at the same
                  // place is taken, which is 200.
                  machine.api.UpdateNewBetSteps({1000, 5000}, false);
              },
              "1000", ""},
             {"or its place", [this] { machine.api.UpdateNewBetSteps({200}, false); }, "200", "too low"},
             {"no steps at all", [this] { machine.api.UpdateNewBetSteps({}, false); }, "200", ""},
             {"an amount that is no step", [this] { hub.Dispatch<Bet::SetBetAmountSignal>(7); }, "200", ""},
         }) {
        machine.Heard();
        action();
        Frames(3);
        Expect(what, "bbBetAmountText", std::string(bet));
        EXPECT_EQ(machine.Heard(), heard) << what;
    }
    machine.manager.LockBetOnGameLoad(200, false, true);
    EXPECT_FALSE(machine.CanTap("More"));
    // Index 1 would now mean 300. The bet stays at 200, so the lock holds against the app as well
    // as against the buttons.
    machine.api.UpdateNewBetSteps({200, 300}, false);
    machine.api.SetBetIndex(1);
    EXPECT_EQ(machine.api.GetSelectedBet().bet, 200) << "a feature holds it";
}

TEST_F(HudTest, ALockedBetStaysLocked) {
    machine.manager.LockBetOnGameLoad(100, true, false);
    machine.api.EnableButtonColliders(false);
    machine.api.EnableButtonColliders(true);
    EXPECT_FALSE(machine.CanTap("More"));
    machine.manager.StuckSymbolsEnding("main");
    EXPECT_TRUE(machine.CanTap("More"));
}

TEST_F(HudTest, EveryEndOfARunFreesTheBet) {
    auto pay = machine.api.betVerificationCallback;
    // Pays while fewer than two spins were asked for, so the third payment of the ten is refused
    // and the run ends early. The callback holds references to this function's locals, and the
    // machine outlives them, so `pay` has to be put back before the test ends.
    machine.api.betVerificationCallback = [&](int64_t bet) { return machine.spins < 2 && pay(bet); };
    machine.api.SetAutoSpinCount(10);
    Advance(20);
    EXPECT_EQ(machine.spins, 2);
    EXPECT_TRUE(machine.CanTap("Less")) << "out of coins";

    machine.api.betVerificationCallback = pay;
    Owner pausing;
    hub.AddListener<API::AllGamesCompleteSignal>(pausing, [this] { hub.Dispatch<API::PauseSlotSignal>(true); });
    machine.api.SetAutoSpinCount(10);
    Advance(10);
    // The order counts: the run is stopped while the pause still holds, and the pause is lifted
    // afterwards. Two spins from the first run and one from this make 3, so no further spin may
    // start.
    machine.api.StopAutoSpinning();
    hub.Dispatch<API::PauseSlotSignal>(false);
    Advance(10);
    EXPECT_EQ(machine.spins, 3);
    EXPECT_TRUE(machine.CanTap("Less")) << "stopped while paused";
    EXPECT_EQ(machine.PictureOf("Spin"), "spin-green");
}

TEST_F(HudTest, FastAutomaticSpinsStopTheReelsAtOnce) {
    machine.Load(R"({"reel_stop_times": [3000, 3200, 3400, 3600, 3800]})");
    auto secondsOf = [this](bool fast) {
        hub.Dispatch<API::SetFastAutoSpinEnabled>(fast);
        double start = Time::Now();
        machine.api.SetAutoSpinCount(1);
        PlayOn();
        double seconds = Time::Now() - start;
        Advance(2);
        return seconds;
    };
    double usual = secondsOf(false);
    EXPECT_LT(secondsOf(true), usual - 1.5);
}

TEST_F(HudTest, FreeSpinsCountTheirRoundsAndCoins) {
    auto won = [](int rounds) {
        return fmt::format(R"("bonus_prizes": [{{"game_type": "freespins", "game_name": "free", "rounds": {}}}])",
                           rounds);
    };
    machine.api.UpdateCoinBalance(5000, true);
    // The main game wins two rounds and the first of them one more, which makes three. The coins
    // add up as 100, 100 + 300 = 400 and 400 + 500 = 900, the total of the round.
    machine.answers = {Round(900, Game(0, "main", won(2)) + "," + Game(100, "free", won(1)) + "," + Game(300, "free") +
                                      "," + Game(500, "free"))};
    machine.Tap("Spin");
    ASSERT_TRUE(machine.Await("FreeSpinsEnterPopup"));
    machine.Tap("Button");
    std::string rounds, totals;
    // The texts are read ten times a second, so a text equal to the last one kept is dropped, and
    // an empty one too. What remains is the sequence of changes.
    auto note = [](std::string& all, const std::string& text) {
        if (!text.empty() && !all.ends_with(text + ", ")) all += text + ", ";
    };
    ASSERT_TRUE(machine.Await("Stop"));
    for (int i = 0; i < 400 && !machine.Shows("FreeSpinsWinSummaryPopup"); ++i) {
        Advance(0.1);
        note(rounds, machine.TextOf("bbBetAmountText"));
        note(totals, machine.TextOf("bbBottomText"));
    }
    EXPECT_TRUE(rounds.starts_with("1 of 2, 2 of 3, 3 of 3, ")) << rounds;
    EXPECT_EQ(totals, "100, 400, 900, ");
    machine.Tap("Button");
    Advance(5);
    Expect("in the end", "bbBottomText", "900");
    Expect("the app credits the win", "extendedBottomText", "5000");

    auto tracker = std::make_shared<KVR::SlotEngine::Client::SDF::BonusTracker>();
    // Five rounds played reads "5 of 8", not "6 of 8": a recovered count is that of the rounds
    // behind the player.
    tracker->totalRounds = 8, tracker->roundsPlayed = 5, tracker->coinsEarned = 1234;
    hub.Dispatch<UI::RecoverFreeSpinsSignal>(tracker);
    Advance(1);
    Expect("recovered", "bbBetAmountText", "5 of 8");
    Expect("recovered", "bbBottomText", "1234");
}

TEST_F(HudTest, AWaysMachineCountsItsWays) {
    // One symbol from each reel makes a way: 3 * 4 * 5 * 4 * 3 = 720.
    machine.Load(R"({"slot_type": "ways", "reel_symbol_heights": [3, 4, 5, 4, 3]})");
    Advance(1);
    Expect("at rest", "BBTopText", "720 ways");
}

TEST_F(HudTest, TipsExplainTheBet) {
    EXPECT_FALSE(machine.Shows("MaxBetTip"));
    machine.Tap("Max");
    Expect("the most", "MaxBetTip/Line2", "1000");
    // The paytable hides the tip just for as long as it is open. The same pair of signals after a
    // spin must not bring it back.
    hub.Dispatch<Paytable::ActivatePanelSignal>();
    EXPECT_FALSE(machine.Shows("MaxBetTip"));
    hub.Dispatch<Paytable::DeactivatePanelSignal>();
    EXPECT_TRUE(machine.Shows("MaxBetTip"));
    machine.Tap("Spin");
    PlayOn();
    hub.Dispatch<Paytable::ActivatePanelSignal>();
    hub.Dispatch<Paytable::DeactivatePanelSignal>();
    EXPECT_FALSE(machine.Shows("MaxBetTip")) << "the spin has closed it for good";

    machine.api.UpdateNewMaxBet({100, 5000}, true);
    Frames(2);
    EXPECT_TRUE(machine.Shows("BetTip/Arrows"));
    auto sizeOf = [this](const char* line) { return machine.Find(line).Get<Text>()->FontSize(); };
    EXPECT_LT(sizeOf("BetTip/Line2"), 38) << "a long line";
    EXPECT_EQ(sizeOf("BetTip/Line1"), sizeOf("BetTip/Line2"));
    machine.api.UpdateNewBetSteps({100, 200}, true);
    Frames(2);
    Expect("new steps", "BetTip/Line1", "NEW BETS");
    EXPECT_FALSE(machine.Shows("BetTip/Arrows"));
    machine.api.HideNewBetSteps();
    EXPECT_FALSE(machine.Shows("BetTip"));
}

TEST_F(HudTest, ADropdownChoosesTheLanguage) {
    machine.api.UpdateCoinBalance(1234567, true);
    auto& dropdown = *Instantiate(*Assets::LoadNow<Template>("Hud/LocaleDropdown")).Get<Dropdown>();
    Frames(3);
    Expect("at first", "extendedBottomText", "1,234,567");
    dropdown.SetValue(0);
    machine.Tap("Spin");
    machine.api.UpdateCoinBalance(1234567, true);
    Frames(3);
    Expect("German", "extendedBottomText", "1.234.567");
    Expect("German", "BBTopText", "2 LINIEN");
}

TEST_F(HudTest, TheEnginePaysFromItsOwnBalance) {
    // From here the engine compares the bet with the balance it was told. With a bet of 100, a
    // balance of 100 would leave 0 and is refused, while 101 leaves 1 and is taken.
    machine.api.SetUseAPIVerification(false);
    machine.Listen<UI::SpinCanceledSignal>([] { return std::string("canceled"); });
    machine.api.UpdateCoinBalance(100, true);
    machine.Tap("Spin");
    EXPECT_EQ(machine.Heard(), "canceled") << "the bet must leave something";
    machine.api.UpdateCoinBalance(101, true);
    machine.Tap("Spin");
    EXPECT_EQ(machine.Heard(), "");
    Expect("the bet is paid", "extendedBottomText", "1");
}

TEST_F(HudTest, SaysWhatHappens) {
    Expect("at rest", "BBTopText", "2 lines");
    Expect("at rest", "bbBottomText", "luck");
    Expect("the first option", "Turbo", "Turbo Value:1.0");
    struct Case {
        std::string_view what;
        std::function<void()> action;
        std::string_view top, bottom, large;
    };
    // Each case goes on from the last, and the three texts are compared together, so a message
    // that should have made way is noticed.
    for (auto& [what, action, top, bottom, large] : std::vector<Case>{
             {"a win", [this] { hub.Dispatch<UI::DisplayWinMessageSignal>(700, 0, 0, 0); }, "won", "700", ""},
             {"its line",
              [this] {
                  hub.Dispatch<UI::SetPaylineWinInfoSignal>(OrderedMap<int, int64_t>{{3, 250}});
                  hub.Dispatch<UI::DisplayPerPaylineWinInfoSignal>(3);
              },
              "line 3: 250", "700", ""},
             {"no line", [this] { hub.Dispatch<UI::DisplayPerPaylineWinInfoSignal>(0); }, "won", "700", ""},
             {"free spins begin",
              [this] {
                  // From here on wins are added up: 200 and then 300 read as 500. The 700 from
                  // before is left out.
                  hub.Dispatch<UI::FreeSpinsWonSignal>(5);
                  hub.Dispatch<UI::DisplayFreeSpinModeSpinMessageSignal>();
              },
              "", "", "good luck"},
             {"one wins", [this] { hub.Dispatch<UI::DisplayWinMessageSignal>(200, 0, 0, 0); }, "total", "200", ""},
             {"the next wins too", [this] { hub.Dispatch<UI::DisplayWinMessageSignal>(300, 0, 0, 0); }, "total", "500",
              ""},
             {"a respin", [this] { hub.Dispatch<UI::DisplayRespinMessageSignal>(1, 3); }, "3 respins", "500", ""},
             {"the last one", [this] { hub.Dispatch<UI::DisplayRespinMessageSignal>(3, 3); }, "last", "500", ""},
         }) {
        action();
        Advance(4);
        Expect(what, "BBTopText", std::string(top));
        Expect(what, "bbBottomText", std::string(bottom));
        Expect(what, "bbLargeText", std::string(large));
    }
    Expect("the free spin", "bbBetAmountText", "1 of 5");
    // In the table the upper text was empty while the large one said "good luck". That "last"
    // still stands there shows that the large one has not come back.
    hub.Dispatch<UI::RefreshTextSignal>(TextLocationId::BB_LARGE, "good luck");
    Expect("a refreshed line that is empty stays so", "BBTopText", "last");
}

TEST_F(HudTest, OneButtonSpinsStopsAndOffersMore) {
    EXPECT_EQ(machine.PictureOf("Spin"), "spin-green");
    machine.Press("Spin");
    EXPECT_EQ(machine.PictureOf("Spin"), "spin-green-pressed");
    // A press counts when it is released over the button. The finger has left it here, so no spin
    // is asked for.
    machine.Release("Spin", false);
    EXPECT_EQ(machine.spins, 0) << "released beside it";
    machine.Tap("Spin");
    Advance(0.5);
    EXPECT_EQ(machine.spins, 1);
    EXPECT_EQ(machine.PictureOf("Spin"), "spin-red");
    EXPECT_FALSE(machine.CanTap("More"));
    PlayOn();
    EXPECT_EQ(machine.PictureOf("Spin"), "spin-green");
    EXPECT_TRUE(machine.CanTap("More"));

    EXPECT_FALSE(machine.Shows("Choices"));
    machine.Press("Spin");
    // Held this long, the button offers the choices, and the release that follows is no tap: the
    // number of spins is still 1 at the end.
    Advance(1.1);
    machine.Release("Spin");
    EXPECT_TRUE(machine.Shows("Choices"));
    EXPECT_FALSE(machine.Shows("1")) << "three options on four buttons";
    EXPECT_EQ(machine.Find("2").Child(0).Get<Text>()->GetText(), "10");
    EXPECT_EQ(machine.Find("4").Child(0).Get<Text>()->GetText(), "<size=70%>UNTIL\nBONUS</size>");
    machine.Tap("Spin");
    Advance(1);
    EXPECT_FALSE(machine.Shows("Choices"));
    EXPECT_EQ(machine.spins, 1);
}

TEST_F(HudTest, ATapSpinsInEachMomentInWhichTheButtonOffersIt) {
    // Forty runs: without and with a win, the second tap comes 0 to 19 frames after the button has
    // turned green. There is one answer for a run, so its second spin wins nothing.
    for (int64_t coins : {0, 100})
        for (int frames = 0; frames < 20; ++frames) {
            machine.answers = {Round(coins, Game(coins))};
            machine.Tap("Spin");
            Advance(0.5);
            while (machine.PictureOf("Spin") != "spin-green")
                Frames();
            Frames(frames);
            const int before = machine.spins;
            machine.Tap("Spin");
            Advance(0.5);
            EXPECT_EQ(machine.spins, before + 1) << frames << " frames later, with a win of " << coins;
            PlayOn();
        }
}

TEST_F(HudTest, AutomaticSpinsFollowEachOther) {
    machine.Listen<API::AutoSpinSetSignal>(
        [](bool on, int count) { return fmt::format("{}{}", on ? "" : "off ", count); });
    auto play = [this](double seconds) {
        int before = machine.spins;
        Advance(seconds);
        return machine.spins - before;
    };
    machine.Press("Spin");
    Advance(1.1);
    machine.Release("Spin");
    machine.Press("3"); // five of them, by a slow finger
    Advance(0.8);
    machine.Release("3");
    Advance(1);
    Expect("at the start", "Count", "5");
    EXPECT_EQ(play(60), 4);
    EXPECT_FALSE(machine.Shows("Count"));
    EXPECT_EQ(machine.Heard(), "5, 4, 3, 2, 1, off 0");

    machine.api.SetAutoSpinCount(10);
    play(5);
    // The run waits but is not over. The first 20 seconds let the present spin finish, the next 20
    // bring none, and with speed 1 the rest of the ten go on.
    machine.api.SetTurboSpeed(0); // the app shows something of its own
    play(20);
    EXPECT_EQ(play(20), 0);
    machine.api.SetTurboSpeed(1);
    EXPECT_GT(play(20), 0);
    machine.Tap("Spin");
    EXPECT_EQ(play(20), 0) << "a tap ends them with the present one";
    EXPECT_EQ(machine.PictureOf("Spin"), "spin-green");
    auto tapQuickly = [this](int taps) {
        for (int i = 0; i < 2 * taps; ++i) {
            const auto kind = i % 2 == 0 ? WindowEvent::Kind::PointerDown : WindowEvent::Kind::PointerUp;
            PostWindowEvent({.kind = kind, .position = Sight::MiddleOf(machine.Find("Spin"))});
            Frames(4);
        }
    };
    // Thirty runs with delays of 0, 3 and so on up to 87 frames, so that the taps fall into
    // different moments of a spin and its win.
    for (int frames = 0; frames < 90; frames += 3) {
        machine.answers = std::vector(10, Round(100, Game(100)));
        machine.api.SetAutoSpinCount(10);
        play(5);
        Frames(frames);
        while (!machine.CanTap("Spin"))
            Frames();
        const int before = machine.spins;
        // The delay grows by 3 and so is even and odd in turn: 0 gives two taps, 3 gives three, 6
        // gives two again.
        const int taps = 2 + frames % 2;
        tapQuickly(taps);
        play(20);
        // The first tap ends the run, and the ones after it must not start a new spin.
        EXPECT_EQ(machine.spins, before) << taps << " quick taps, " << frames << " frames later";
    }
    machine.Heard();

    machine.answers = {Round(0, Game(0)), Round(0, Game(0, "main", R"("bonus_prizes": [{"game_type": "freespins",
        "game_name": "free", "rounds": 1}])") + "," + Game(0, "free"))};
    // -1 plays on without counting down, so the same -1 is heard for both spins. The second spin
    // wins the feature, which ends the run, yet "off 0" is not heard until the popup has been
    // tapped away.
    machine.api.SetAutoSpinCount(-1);
    for (int i = 0; i < 60 && !machine.Shows("FreeSpinsEnterPopup"); ++i)
        Advance(1);
    EXPECT_EQ(machine.Heard(), "-1, -1");
    machine.Tap("Button");
    Advance(1);
    EXPECT_EQ(machine.Heard(), "off 0") << "the special feature";
}

// The first tap ends the automatic spins, the second comes while a respin is still to be played.
TEST_F(HudTest, TapsNeverCutOffARound) {
    machine.Listen<API::AllGamesCompleteSignal>(
        [](const SpinResultPtr& result) { return fmt::format("won {}", result->total_coins_won); });
    machine.answers = {Round(900, Game(300, "main", R"("respins_awarded": 1, "respin_count": 1)") + "," +
                                      Game(600, "main", R"("respin_index": 1, "respin_count": 1)"))};
    machine.api.SetAutoSpinCount(5);
    for (int i = 0; i < 600 && !machine.manager.IsDiplayingWins(); ++i)
        Frames();
    // Without a game left the taps below would fall on a finished round, and the test would prove
    // nothing.
    ASSERT_TRUE(machine.manager.HasGamesLeft());
    machine.Tap("Spin");
    machine.Tap("Spin");
    for (int i = 0; i < 60; ++i) {
        Advance(0.5);
        if (machine.Shows("Button")) machine.Tap("Button");
    }
    EXPECT_EQ(machine.Heard(), "won 900");
    EXPECT_EQ(machine.spins, 1);
}

TEST_F(HudTest, ThePaytableTurnsItsPages) {
    machine.Tap("OpenMenu");
    EXPECT_TRUE(machine.Shows("Menu"));
    EXPECT_FALSE(machine.Shows("OpenMenu"));
    hub.Dispatch<Paytable::ActivatePanelSignal>();
    EXPECT_FALSE(machine.Shows("Menu")) << "it makes room";
    EXPECT_EQ(machine.PictureOf("Page"), "ball-red");
    EXPECT_FALSE(machine.CanTap("Spin"));
    hub.Dispatch<Paytable::ArrowLeftSignal>();
    EXPECT_EQ(machine.PictureOf("Page"), "ball-gold") << "before the first comes the last";
    std::string dots;
    // Four dots stand 0.7 apart around the middle, and the star marks the present page, here the
    // fourth.
    for (auto* dot : machine.Find("Paytable").FindAll([](auto& object) { return object.Name() == "Dot"; }))
        dots += fmt::format("{:.2f}{} ", dot->Position().x,
                            dot->Get<SpriteRenderer>()->GetSprite()->name == "star" ? "*" : "");
    EXPECT_EQ(dots, "-1.05 -0.35 0.35 1.05* ");
    hub.Dispatch<Paytable::DeactivatePanelSignal>();
    EXPECT_FALSE(machine.Shows("Paytable"));
    EXPECT_TRUE(machine.Shows("Menu"));
    EXPECT_TRUE(machine.CanTap("Spin"));
}

// Whatever the player presses, and however long, the machine comes to rest and spins again.
TEST_F(HudTest, NoTapStopsTheGame) {
    const auto freeSpins = Round(
        900, Game(100, "main", R"("bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 2}])") +
                 "," + Game(300, "free") + "," + Game(500, "free"));
    // A fixed seed makes the dice fall the same way each time, so a failure can be followed by the
    // steps that are printed with it.
    Random random(7);
    auto dice = [&](int sides) { return int(random.Whole(0, sides - 1)); };
    std::string steps;
    auto pay = machine.api.betVerificationCallback;
    machine.api.betVerificationCallback = [&](int64_t bet) { return dice(8) > 0 && pay(bet); };
    for (int i = 0; i < 500; ++i) {
        static constexpr const char* Buttons[] = {"Spin", "Spin", "Spin", "Stop", "Button",
                                                  "Max",  "More", "2",    "3",    "4"};
        auto* button = Buttons[dice(std::size(Buttons))];
        if (machine.answers.empty() && dice(4) == 0) machine.answers.push_back(freeSpins);
        Advance(dice(3) * 0.5);
        if (!machine.Shows(button) || !machine.CanTap(button)) continue;
        steps += fmt::format("{} ", button);
        machine.Press(button);
        // About a third of the presses last 1.2 seconds, long enough to open the choices on the
        // spin button.
        Advance(dice(3) == 0 ? 1.2 : 0.1);
        // The button may have gone while it was held, and then there is nothing to release. One
        // release in five or so happens beside it.
        if (machine.Shows(button)) machine.Release(button, dice(5) > 0);
        if (dice(40) == 0) machine.api.SetAutoSpinCount(dice(3));
    }
    EXPECT_GT(machine.spins, 5);
    machine.api.StopAutoSpinning();
    // Popups wait for a tap, so they have to be closed here for the machine to come to rest. It
    // gets at most 60 steps of a second.
    for (int i = 0; i < 60 && (machine.manager.State() != SignalManagerState::IDLE || machine.Shows("Button")); ++i) {
        if (machine.Shows("Button")) machine.Tap("Button");
        Advance(1);
    }
    Advance(2); // the last message
    EXPECT_EQ(machine.manager.State(), SignalManagerState::IDLE) << steps;
    EXPECT_TRUE(machine.manager.IsNotWaiting()) << machine.manager.Barrier().Describe();
    EXPECT_TRUE(machine.CanTap("More")) << steps;
    // Without this the last spin could be refused by the dice.
    machine.api.betVerificationCallback = pay;
    int before = machine.spins;
    machine.Tap("Spin");
    Advance(1);
    EXPECT_EQ(machine.spins, before + 1) << steps;
}
