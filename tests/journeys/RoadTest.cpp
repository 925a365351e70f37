// From the lobby to a machine and back, and each place where that road can break: the round is finished or recovered,
// the coins are right, and the player is never locked in.
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/IBetService.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/data/MachineDataManager.h"
#include "tests/machines/RoundsJourney.h"

using namespace Tests;

namespace {

// What a new player owns, and the bet with which a machine opens. The sums expected below are
// built from these two.
constexpr int64_t Welcome = 1'000'000, Bet = 1000;

class LongRoadJourney : public RoundsJourney {
protected:
    LongRoadJourney() : RoundsJourney("Wyrmhoard") {}
};

// For the tests in which the server, the connection or an answer fails. Each begins in the lobby,
// breaks one thing, and ends by showing that the player can go on.
class BrokenRoadJourney : public RoadJourney {
protected:
    // The answer is put in as it stands, without quotes, and must therefore be valid JSON itself.
    void AnswerNext(std::string_view command, std::string_view answer) {
        Order("answer", fmt::format(R"({{"command": "{}", "params": {}}})", command, answer));
    }
    // The text on the button tells the kinds of failure apart, so each caller names the one it
    // expects. It returns once the popup has gone, and a second popup can then not be mistaken for
    // the first.
    void CloseOops(std::string_view button) {
        WaitFor("OopsPopup");
        Advance(0.6);
        EXPECT_EQ(Read("Go/Button"), button);
        Tap("Go/Button");
        WaitUntilGone("OopsPopup");
    }
    // The proof that nothing is left of a failure: a whole losing round can be played and costs
    // exactly one bet. It sends a spin and a JOIN_ROOM of its own, which tests that count requests
    // have to add.
    void ExpectToPlayOn() {
        WaitForTheLobby();
        ExpectServersBalance();
        const int64_t coins = CoinsOnServer();
        Open();
        Spin("lose");
        WaitForTheEnd();
        EXPECT_EQ(Shown("main"), Answered(0));
        EXPECT_EQ(CoinsOnServer(), coins - Bet);
        GoHome();
    }
    // Up to the middle of free spins, whose win the server holds.
    void BeginFreeSpins() {
        Open();
        Spin("free_spins");
        ClosePopup("won");
        Advance(4);
        // The bet is gone and the win is not yet paid, so 999,000 remain. A failed ASSERT leaves
        // just this function, and the calling test goes on.
        ASSERT_EQ(CoinsOnServer(), Welcome - Bet);
    }
    void ExpectHeldWinToWait() {
        WaitForTheLobby();
        ExpectServersBalance();
        Open();
        EXPECT_EQ(CoinsOnServer(), Welcome - Bet) << "until the player collects";
        ClosePopup("recovered");
        ExpectServersBalance();
        // Collecting in the popup is what pays: the balance was 999,000 before it and must be
        // higher now.
        EXPECT_GT(CoinsOnServer(), Welcome - Bet);
        Spin("lose");
        WaitForTheEnd();
        EXPECT_EQ(Requests("COLLECT_SPIN_BONUS"), 1);
        // The bet of the free spins and the bet of the losing round just played. Recovering the
        // round must not place another.
        EXPECT_EQ(Requests(R"("bet":1000,)"), 2);
    }
};

}

TEST_F(RoadJourney, AWinReachesTheLobby) {
    Tap("MoonVaultTile");
    auto& machines = Get<App::ISlotMachineManager>();
    WaitUntil("the machine loads", [&] { return machines.IsSeatTaken().Value(); });
    const auto seated = Time::FrameCount();
    WaitUntil("it is built", [&] { return machines.MachineLoadingState().Value() == App::MachineLoadingState::Ready; });
    // Counted in frames, from the moment the seat is taken: assets loaded one after another would
    // need more of them.
    EXPECT_LE(Time::FrameCount() - seated, 12) << "its assets load side by side";
    Advance(0.3);
    Snapshot("loading");
    WaitForTheMachine();
    Picture("machine");
    Spin("big");
    Advance(1);
    // The server has already answered with the win, but until the reels stand the counter may show
    // no more than the paid bet, 999,000.
    EXPECT_EQ(CoinsOnScreen(), Welcome - Bet) << "the win is not given away";
    EXPECT_FALSE(CanTap("HomeButton")) << "while the reels turn";
    WaitForTheEnd();
    Advance(2);
    Snapshot("win");
    ExpectServersBalance();
    EXPECT_EQ(CoinsOnScreen(), Welcome - Bet + result->total_coins_won);
    GoHome();
    Picture("lobby");
    EXPECT_FALSE(Find("ReelFrameOverlay"));
    EXPECT_FALSE(Find("MachineUI"));
}

TEST_F(LongRoadJourney, EachBonusOfAVisitPaysItsOwnWin) {
    // Both rows end with a losing round, where a win carried over from a bonus before it would
    // stand out.
    for (auto kind : {"free_spins", "respins", "jackpot_mini", "lose"})
        Play(kind);
    MoveTo("Tidewhisper");
    for (auto [kind, option] : {std::pair{"sticky_wilds", 1}, {"pickem_match", 3}, {"lose", 0}}) {
        choice = option;
        Play(kind);
    }
}

TEST_F(BrokenRoadJourney, TheRoomCannotBeJoined) {
    struct Case {
        std::string_view what, answer, button;
    };
    ExpectError("");
    // Each answer gets one step further than the last: first no seat at all, then bets without the
    // mark of this kind of machine, then the mark without a definition.
    for (auto [what, answer, button] : {
             Case{"no seat", "{}", "TRY AGAIN"},
             Case{"a machine of another kind", R"({"m_info": {"bets": [100.0]}})", "Refresh"},
             Case{"no definition", R"({"m_info": {"bets": [100.0]}, "ses_machine": true})", "Refresh"},
         }) {
        SCOPED_TRACE(what);
        AnswerNext("JOIN_ROOM", answer);
        Order("twice"); // and is told once
        Tap("MoonVaultTile");
        CloseOops(button);
        WaitForTheLobby();
        // Asks the server itself, since the lobby on the screen would not tell whether the seat is
        // still taken there.
        EXPECT_EQ(PlayerOnServer()["Machine"].Integer(), 0) << "the room is left";
    }
    ExpectToPlayOn();
}

TEST_F(BrokenRoadJourney, TheMachineCannotBeDownloaded) {
    ExpectError("");
    // The bundle is fetched in the background. It is removed only when that is over, so that the
    // tap below really has to download it.
    WaitUntil("it has come by itself", [] { return Assets::DownloadSize("MoonVault") == 0; });
    Assets::ClearDownloaded("MoonVault");
    Tap("MoonVaultTile");
    StopServer();
    Advance(10);
    StartServer();
    WaitUntilGone("ReconnectionPopup");
    ExpectToPlayOn();
}

TEST_F(BrokenRoadJourney, TheCoinsDoNotCoverTheBet) {
    Order("change", R"({"Coins": 1100})");
    Open();
    GoHome(); // where the app hears of it
    ExpectServersBalance();
    Open();
    for (int steps = 0; steps < 4; ++steps) // to 2,000
        Tap("MoreBet");
    Tap("Bar/Spin");
    Advance(0.2);
    Tap("Bar/Spin");
    Advance(2);
    // With 1,100 coins a bet of 2,000 must be stopped in the app, before anything is sent.
    EXPECT_EQ(Requests("SES_SPIN"), 0);
    EXPECT_EQ(Requests("low_balance"), 1) << "one offer for both taps";

    // One step down from 2,000 is a bet of 1,000, which leaves 100 of the 1,100 coins. Three more
    // steps reach the bet of 100, and nothing is left.
    for (auto steps : {1, 3}) { // 1,000, then the last 100
        for (int i = 0; i < steps; ++i)
            Tap("LessBet");
        Spin("lose");
        Advance(0.3);
        EXPECT_FALSE(CanTap("StoreButton")) << "while the reels turn";
        // After the last coins are bet the store opens by itself while the reels still turn, so it
        // is closed before the end of the round is awaited.
        if (steps == 3) Tap("StoreScreen/Close"); // no popup has an offer
        WaitForTheEnd();
        Advance(1);
    }
    EXPECT_EQ(CoinsOnServer(), 0);
    EXPECT_EQ(Requests("out_of_coins"), 1);
    GoHome();
}

TEST_F(BrokenRoadJourney, ASpinGetsNoResult) {
    struct Case {
        std::string_view what, order, parameters, button;
    };
    ExpectError("");
    for (auto [what, order, parameters, button] : {
             Case{"refused", "answer", R"({"command": "SES_SPIN", "params": {"error": "no"}})", "TRY AGAIN"},
             Case{"no result in it", "answer", R"({"command": "SES_SPIN", "params": {"rawSesData": "{"}})", "Refresh"},
             Case{"no game in it", "answer", R"({"command": "SES_SPIN", "params": {"rawSesData": "{}"}})", "Refresh"},
             Case{"broken on its way", "unreadable", "{}", ""}, // the connection begins anew
         }) {
        SCOPED_TRACE(what);
        // Opened anew in each case, because every one of these failures leads back to the lobby.
        // The order follows after that, or the answers to opening could use it up.
        Open();
        Force("small");
        Order(order, parameters);
        Tap("Bar/Spin");
        if (!button.empty()) CloseOops(button);
        WaitForTheLobby();
        ExpectServersBalance();
    }
    ExpectToPlayOn();
}

TEST_F(BrokenRoadJourney, ASpinIsNeverAnswered) {
    ExpectError("");
    Open();
    Order("withhold");
    Spin("small");
    // The app must be patient for these 18 seconds. The popup is awaited only afterwards, by
    // CloseOops.
    Advance(18, 0.1);
    EXPECT_FALSE(Find("OopsPopup"));
    CloseOops("Refresh");
    // The answers held back are let go here, after the round was given up, and must not disturb
    // the next one.
    Order("calm");
    ExpectToPlayOn();
}

TEST_F(BrokenRoadJourney, ARoundThatCannotBeReadIsPaidAndBlocksNoMachine) {
    ExpectError("");
    Open();
    // The games are a number where a list belongs, so the app cannot read the round, while the
    // server has a win of 5000 to pay for it.
    Order("round", R"({"result": {"game_results": 7}, "win": 5000, "held": true})");
    Tap("Bar/Spin");
    CloseOops("Refresh");
    WaitForTheLobby();
    // The held round is met again on the next visit and fails once more. After that the machine
    // has to open as usual.
    Tap("MoonVaultTile");
    CloseOops("Refresh");
    ExpectToPlayOn();
    // Two bets, for the unreadable round and for the one in ExpectToPlayOn, and the win:
    // 1,003,000.
    EXPECT_EQ(CoinsOnServer(), Welcome - 2 * Bet + 5000);
}

TEST_F(BrokenRoadJourney, AnAnswerThatComesTwicePaysOnce) {
    Open();
    Force("small");
    Order("twice");
    Tap("Bar/Spin");
    WaitForTheEnd();
    ExpectServersBalance();
    Spin("lose");
    WaitForTheEnd();
    // If the doubled answer had been kept for the next spin, the small win would appear here.
    EXPECT_EQ(result->total_coins_won, 0);
    Order("twice");
    GoHome();
    Advance(1);
    EXPECT_EQ(Requests("enter_lobby_exit_slot"), 1) << "the lobby's offers come once";
}

TEST_F(BrokenRoadJourney, TheConnectionDropsDuringASpin) {
    Open();
    Force("big");
    Order("lose"); // the server plays it, and nobody hears
    Tap("Bar/Spin");
    ExpectToPlayOn();
    // More than at the start although two bets were paid, so the win that nobody heard of has
    // arrived.
    EXPECT_GT(CoinsOnServer(), Welcome);
    // The spin whose answer was lost, and the one in ExpectToPlayOn.
    EXPECT_EQ(Requests("SES_SPIN"), 2) << "no bet is sent again";
}

TEST_F(BrokenRoadJourney, TheConnectionDropsWhileLoadingOrLeaving) {
    Tap("MoonVaultTile");
    WaitUntil("the machine loads", [this] { return Get<App::ISlotMachineManager>().IsSeatTaken().Value(); });
    Order("drop");
    WaitForTheLobby();
    Open();
    Spin("small");
    WaitForTheEnd();
    Advance(3);
    // Now it is the answer to leaving that gets lost.
    Order("lose");
    Tap("HomeButton");
    ExpectToPlayOn();
}

TEST_F(BrokenRoadJourney, WhoLeavesWithoutAConnectionOpensTheNextMachineAsFastAsEver) {
    ExpectError("");
    auto secondsToOpen = [this] {
        const double start = Time::Now();
        Open();
        return Time::Now() - start;
    };
    const double usual = secondsToOpen();
    StopServer();
    Tap("HomeButton");
    Advance(4); // longer than the answer is waited for
    StartServer();
    WaitForTheLobby();
    // An answer still awaited from the last leaving would add its whole delay to this opening. One
    // second is allowed for chance.
    EXPECT_LT(secondsToOpen(), usual + 1);
}

TEST_F(BrokenRoadJourney, TheServerFallsSilent) {
    // Plays while the server takes requests and answers none. The silence is ordered for 600
    // seconds, so the drop ends it, and the clock may wait for answers again only after that.
    auto inSilence = [this](const std::function<void()>& play) {
        Order("stall", R"({"seconds": 600})");
        world.waitsForPending = false; // the clock would wait for the answers
        play();
        Order("drop");
        world.waitsForPending = true;
        Advance(5);
    };
    Open();
    inSilence([this] {
        Tap("HomeButton");
        // The player must get home in four seconds, without the answer to his leaving.
        WaitForTheLobby(4);
    });
    Open();
    inSilence([this] {
        Tap("Bar/Spin");
        // Longer than the 18 seconds for which a spin without an answer is known to be waited for.
        Advance(25);
    });
    if (Find("OopsPopup")) CloseOops("Refresh"); // unless the connection was given up first
    ExpectToPlayOn();
}

TEST_F(BrokenRoadJourney, TheConnectionDropsInFreeSpins) {
    BeginFreeSpins();
    Order("drop");
    ExpectHeldWinToWait();
}

TEST_F(BrokenRoadJourney, TheAppIsClosedInFreeSpins) {
    BeginFreeSpins();
    CloseApp();
    // CloseApp leaves nothing running, so the way into the lobby is gone through from its start.
    // The held win is known to the server alone.
    EnterLobby();
    ExpectHeldWinToWait();
}

TEST_F(BrokenRoadJourney, TheServerSendsThePlayerAway) {
    Open();
    Spin("small");
    // Half a second after the tap the reels still turn, so the push meets an unfinished round.
    Advance(0.5);
    Order("push", R"({"command": "KICK_TO_LOBBY"})");
    ExpectToPlayOn();
}

TEST_F(BrokenRoadJourney, WhoIsSentAwayAndSitsDownElsewhereAtOnceReadsTheWin) {
    Open();
    Spin("big");
    Advance(0.5);
    Order("push", R"({"command": "KICK_TO_LOBBY"})");
    // With the answers held back the next machine stays below its loading view until "calm". The
    // two frames after this let the push take effect first.
    Order("withhold");
    Frames(2);
    Get<App::ISlotMachineManager>().StartMachine(Get<App::IMachineDataManager>().GetMachineData("CinderOrchard"));
    Advance(1);
    Order("calm");
    WaitForTheMachine();
    EXPECT_TRUE(CanTap("Bar/Spin")) << "nothing that waits for the machine begins below the loading view";
    ExpectServersBalance();
}

TEST_F(BrokenRoadJourney, AMachineIsOpenedAgainWhileItIsLeft) {
    Open();
    auto& machines = Get<App::ISlotMachineManager>();
    const auto moonVault = Get<App::IMachineDataManager>().GetMachineData("MoonVault");
    // Asking for the machine where the player already sits must do nothing, hence still a single
    // JOIN_ROOM.
    machines.StartMachine(moonVault);
    Advance(1);
    EXPECT_EQ(Requests("JOIN_ROOM"), 1) << "it is open already";
    // The closing is not awaited: the same machine is asked for again before the room is left.
    machines.CloseMachine().Execute();
    machines.StartMachine(moonVault);
    WaitUntil("the room is joined anew", [this] { return Requests("JOIN_ROOM") == 2; });
    WaitForTheMachine();
    Spin("lose");
    WaitForTheEnd();
}

// From features that open a machine while the player sits at one.
TEST_F(BrokenRoadJourney, AnotherMachineIsAskedForAndThenTheSameAgain) {
    Open();
    // Both wishes come within one frame, and the later one names the machine that is just being
    // left.
    for (auto machine : {"CinderOrchard", "MoonVault"})
        Get<App::ISlotMachineManager>().StartMachine(Get<App::IMachineDataManager>().GetMachineData(machine));
    Advance(2);
    Spin("lose");
    WaitForTheEnd();
}

TEST_F(BrokenRoadJourney, TheMachineIsLeftDuringItsCelebration) {
    Open();
    Spin("big");
    WaitForTheEnd();
    Advance(2);
    Tap("HomeButton");
    ExpectToPlayOn();

    Open();
    Spin("big");
    WaitForTheEnd();
    CloseApp(); // before it has begun
    EnterLobby();
    Advance(1);
}

TEST_F(BrokenRoadJourney, ARefusalThatComesTooLateCostsNoFurtherVisit) {
    ExpectError("");
    // A refusal to join that belongs to no request, since no machine has been asked for yet.
    Order("push", R"({"command": "JOIN_ROOM"})");
    CloseOops("TRY AGAIN");
    Open();
    Advance(1);
    // Had the refusal been kept, the app would give up the new seat and send this.
    EXPECT_EQ(Requests("LEAVE_ROOM"), 0);
    EXPECT_TRUE(CanTap("Bar/Spin"));
}

TEST_F(BrokenRoadJourney, ASeatThatComesTooLateIsNotTakenForTheNextMachines) {
    Order("withhold");
    Tap("MoonVaultTile");
    WaitFor("OopsPopup", 40);
    CloseOops("Refresh");
    WaitForTheLobby();
    Tap("CinderOrchardTile");
    WaitUntil("its seat is asked for", [this] { return Requests("JOIN_ROOM") == 2; });
    // Releases the answers for both seats. The late one for Moon Vault must not be taken for the
    // one that Cinder Orchard waits for.
    Order("calm");
    WaitForTheMachine();
    Spin("lose");
    WaitForTheEnd();
    EXPECT_EQ(Session().MachineToLoad(), "CinderOrchard");
}

TEST_F(RoadJourney, AFeatureBringsThePlayerHome) {
    Open();
    Get<App::ILobbyManager>().PrepareAndGoToLobby(true);
    WaitForTheLobby();
    Open();
    EXPECT_EQ(Requests("LEAVE_ROOM"), 1);
    EXPECT_EQ(Requests("enter_lobby_exit_slot"), 1) << "its offers come once";
}

TEST_F(BrokenRoadJourney, TheWayToTheLobbyNeedsNoProfile) {
    Open();
    Order("withhold");
    Get<App::ILobbyManager>().PrepareAndGoToLobby(false);
    WaitForTheLobby(8);
    // The profile held back may come now, while the player goes to a machine. It must not finish
    // the earlier way to the lobby and throw him out.
    Order("calm");
    Open();
    Get<App::IBalanceManager>().CatchUp();
    Advance(1);
    EXPECT_TRUE(CanTap("Bar/Spin")) << "a later profile sends nobody away";
}

TEST_F(RoadJourney, NewBetStepsReachTheButtonsAndTheFeatures) {
    auto& bet = Get<App::IBetService>().CurrentBet();
    Open();
    Get<App::IBetsDataManager>().Bets.Set({500, 1500, 2500, 3500, 4500}); // without the one that is chosen
    // The fourth of the new steps, and not the one nearest to the old bet of 1,000, which would be
    // 500 or 1,500.
    WaitToRead("bbBetAmountText", "3,500");
    EXPECT_EQ(bet.Value(), 3500);
    // The index counts from 0, so 4 is the last of the five steps, and MoreBet has nowhere to go.
    Session().SetBetIndex(4);
    WaitToRead("bbBetAmountText", "4,500");
    EXPECT_EQ(bet.Value(), 4500);
    Frames(2);
    EXPECT_FALSE(CanTap("MoreBet"));

    Get<App::IBetsDataManager>().Bets.Set({2500, 4500, 9000});
    // Here the chosen 4,500 is also among the new steps. It has to stay chosen, as the second of
    // three, for one tap to reach 9,000.
    Tap("MoreBet");
    WaitToRead("bbBetAmountText", "9,000", 1);
}

TEST_F(RoadJourney, ALevelBeforeTheFirstMachineBringsItsCoins) {
    Advance(1);
    // No machine has been opened, so the coins of the level must reach the counter in the lobby.
    Order("levelUp");
    ExpectServersBalance();
}

TEST_F(RoadJourney, FastSpinsTakeLessTimeAtEveryMachine) {
    auto secondsOfASpin = [this] {
        const double start = Time::Now();
        Spin("lose");
        WaitForTheEnd();
        return Time::Now() - start;
    };
    Open();
    const double usual = secondsOfASpin();
    Tap("MenuButton");
    Advance(0.3);
    Tap("Menu/Settings");
    Advance(0.5);
    Tap("Content/Speed/Switch");
    Tap("SettingsPopup/Panel/Close");
    WaitUntilGone("SettingsPopup");
    // If a usual spin takes 4.0 seconds, a fast one must take less than 2.8.
    EXPECT_LT(secondsOfASpin(), usual * 0.7);
    GoHome();
    Open("CinderOrchard");
    // The setting is not touched again, so it has to hold at a second machine too, measured
    // against the first one's usual time.
    EXPECT_LT(secondsOfASpin(), usual * 0.7);
}
