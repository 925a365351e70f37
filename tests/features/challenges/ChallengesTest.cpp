// Challenges in each version, from the first spin to the coins in the balance.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/challenges/ChallengePopupSettings.h"
#include "app/features/challengesv2/ChallengesV2Widget.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

using namespace App;
using namespace std::chrono_literals;

namespace {

// Begin ties the helpers together: it picks the version and stores the path of the matching
// indicator, on which In, TapIndicator and Claim build. Deal and Complete then steer the
// challenges on the server, while CoinsOnServer and Collects show what came of it. A journey that
// used the indicator before Begin would look under an empty path.
class ChallengesJourney : public Tests::RoadJourney {
protected:
    void SetUp() override { Offer("challenges"); }

    // At level 1 the first login is enough. For a higher level the server's record is changed
    // after that login, and the app is closed and entered again so that the client starts with the
    // new level.
    void Begin(int version, int level) {
        // Doubled braces are literal ones for fmt, so version 2 is sent as {"version": 2}.
        Order("challengesVersion", fmt::format(R"({{"version": {}}})", version));
        _indicator =
            version == 1 ? "IndicatorView ChallengeIndicatorStateHandler" : "IndicatorView ChallengesIndicatorHandler";
        EnterLobby();
        if (level == 1) return;
        Order("change", fmt::format(R"({{"Level": {}}})", level));
        CloseApp();
        EnterLobby();
    }
    // The extra fields are pasted in as raw JSON, so they have to form a valid object; the default
    // {} adds none. Steps count from zero, so step 3 is the last of the four.
    void Deal(std::string_view event, int step, std::string_view with = "{}") {
        Order("challenge", fmt::format(R"({{"event": "{}", "step": {}, "with": {}}})", event, step, with));
    }
    void Complete(std::string_view event) { Order("challengeComplete", fmt::format(R"({{"event": "{}"}})", event)); }
    void Lose() {
        Spin("lose");
        WaitForTheEnd();
    }
    // A mission's coins are a multiple of the usual bet. Journeys at level 5 pass 5, those at
    // lower levels rely on the default. The step is the same zero-based number that Deal takes.
    static int64_t Reward(std::string_view event, std::size_t step, int level = 1) {
        const JsonView missions = Tests::ServerData("challenges")["events"][event]["missions"];
        return missions[step]["coins"].Integer() * Tests::UsualBet(level);
    }
    bool CanLeave() { return Get<PreventMachineExitService>().CanExitMachine.Value(); }
    int Collects() const { return Requests("COLLECT_CHALLENGES_V2"); }

    std::string In(std::string_view part) const { return _indicator + "/" + std::string(part); }
    // With "trail-2" and "Front/Bar/State" this gives "Challenge -
    // trail-2/Widgets/Front/Bar/State". The id has to match the dealt challenge exactly, its
    // number included.
    static std::string InSlot(std::string_view id, std::string_view part) {
        return fmt::format("Challenge - {}/Widgets/{}", id, part);
    }
    static std::string Bar(std::string_view id) { return InSlot(id, "Front/Bar/State"); }
    static std::string Tooltip(std::string_view id, std::string_view part) {
        return InSlot(id, "Beside/Tooltips/Card/") + std::string(part);
    }

    void TapIndicator() { Tap(_indicator); }
    // The wait comes first because a tap on an indicator with nothing to claim opens the
    // challenge's information instead.
    void Claim() {
        WaitFor(In("Claim"));
        TapIndicator();
    }

    // The four steps of an event, each with a fault in its collect. Each is paid once, and the machine spins on.
    void ProbeCollects(int version) {
        Begin(version, 2);
        // Seven coins at a bet of 1000 make the 7000 awaited below. Popup, scratch card and mini
        // game are switched off so that nothing stands between one collect and the next.
        Deal("trail", 0, R"({"coins": 7, "claim": true, "popup": false, "scratchCard": false, "miniGame": false})");
        Open();
        // Version 2 has a claim button of its own; in versions 1 and 3 the indicator itself is
        // tapped once it shows that there is something to claim.
        const std::string button = version == 2 ? "Beat/Claim" : In("Claim");
        for (std::string_view fault : {"twice", "answer", "lose", "withhold"}) {
            SCOPED_TRACE(fault);
            const int64_t before = CoinsOnServer();
            Complete("trail");
            WaitFor(button);
            Advance(0.6);
            // The fault is ordered after the button has appeared and right before the tap, so that
            // it strikes this collect and no earlier request.
            Order(fault, R"({"command": "COLLECT_CHALLENGES_V2", "params": {"error": "out of order"}})");
            version == 2 ? Tap(button) : TapIndicator();
            // For a withheld answer the request gets half a second to leave, then the clock jumps
            // eleven seconds, and "calm" ends the fault.
            if (fault == "withhold") {
                Advance(0.5);
                Skip(11s);
                Order("calm");
            } else if (fault == "lose") {
                // A lost answer ends in the lobby, so the machine has to be opened again before
                // the button and the balance can be looked at.
                WaitForTheLobby();
                Open();
            }
            WaitUntil("it is paid", [&] { return CoinsOnServer() == before + 7000; });
            WaitUntilGone(button);
            ExpectServersBalance();
            WaitUntil("the way home is open", [&] { return CanLeave(); });
            Lose();
            // The spin in Lose costs its bet of 1000, which leaves 6000 of the 7000 won. A second
            // payment would show here as 13,000.
            EXPECT_EQ(CoinsOnServer(), before + 6000);
        }
        // Four rounds, four requests: neither the lost nor the withheld answer may make the client
        // ask a second time.
        EXPECT_EQ(Collects(), 4);
    }

    void ExpectWinPopup(int version) {
        Begin(version, 2);
        // The deal itself brings no popup and no mini game, so the board closed below can be put
        // down to the popup id in the push.
        Deal("trail", 3, R"({"miniGame": false, "popup": false})");
        Open();
        Complete("trail");
        // The push repeats the finished challenge to the client, this time with popup id 40 to
        // show for the win.
        Order("push", R"({"command": "UPDATE_CHALLENGES_V2", "params": {"challengeProgress":
            [{"challengeId": "trail-2", "progress": 2, "completed": true, "winPopupIds": [40]}]}})");
        version == 2 ? Tap("Beat/Claim") : Claim();
        Tap("Board/Close");
        EXPECT_EQ(Collects(), 1);
    }

private:
    // Set by Begin alone and read by In and TapIndicator.
    std::string _indicator;
};

TEST_F(ChallengesJourney, TheFirstVersionLeadsFromTheLockToTheGrandPrize) {
    Begin(1, 1);
    // With a target of 2 the first lost spin leaves the bar at 1/2 and the second one completes
    // the step.
    Deal("trail", 0, R"({"target": 2})");
    Open();
    WaitToRead(In("Plate/Line"), "lv. 2");
    Picture("locked");
    Order("levelUp");
    // Both texts are awaited on the same label, which shows the task first and the least bet after
    // it, so these two waits can't change places.
    WaitToRead(In("Tooltip/Bubble/Label"), "Spin 2 times");
    WaitToRead(In("Tooltip/Bubble/Label"), "Min. Bet 500");
    WaitUntilGone(In("Tooltip/Bubble"));
    Lose();
    Advance(0.5);
    TapIndicator();
    WaitToRead("Content/Bar/Label", "1/2");
    Advance(0.5);
    Picture("info");
    Tap("Content/How");
    WaitFor("Content/Done");
    Advance(0.5);
    Picture("how");
    Tap("Content/Done");
    Tap("Content/Play");
    WaitUntilGone("ChallengeInfoPopup");

    Lose();
    WaitFor(In("Claim"));
    Advance(0.5);
    Picture("claim");
    // Noted after the spin has ended, so that its bet is already gone and the difference is the
    // reward alone.
    int64_t before = CoinsOnServer();
    Claim();
    WaitToRead(In("Counter/Label"), "1/4");
    ExpectServersBalance();
    EXPECT_EQ(CoinsOnServer(), before + Reward("trail", 0));

    Spin("big"); // the second step needs no tap
    WaitForTheEnd();
    Complete("trail");
    WaitToRead(In("Counter/Label"), "2/4", 90);
    ExpectServersBalance();

    // The last step is dealt and completed from the lobby, so the machine opens with the grand
    // prize waiting.
    GoHome();
    Deal("trail", 3);
    Complete("trail");
    Open();
    before = CoinsOnServer();
    Claim();
    WaitToRead("Prize/Coins", NumberExtensions::FormatWithCommas(Reward("trail", 3)));
    Advance(0.6);
    Picture("prize");
    Tap("Beat/Collect");
    WaitFor("Funfair");
    // The prize is in the server's balance as soon as the mini game opens; its shots don't have to
    // be fired first.
    EXPECT_EQ(CoinsOnServer(), before + Reward("trail", 3));
    Advance(1.5, 0.05);
    // The count is read once before the first shot. With 3 it taps ducks 3, 2 and 1.
    for (int duck = std::stoi(Read("Shots/Count")); duck > 0; --duck) {
        Tap(fmt::format("Ducks/{}/Duck", duck));
        Advance(0.8, 0.05);
    }
    Advance(8, 0.1);
    WaitUntilGone("Funfair");
    WaitUntilGone(In("Dial"));
    // One request for the first step, one that the second step sent without a tap, and one for the
    // grand prize.
    EXPECT_EQ(Collects(), 3);
    Lose();
}

TEST_F(ChallengesJourney, TwoAreReadyAtOnceAndTheNextDayBringsNewOnes) {
    for (auto neighbour : {"royalchests", "lottery", "blast"})
        Offer(neighbour);
    Begin(1, 5);
    // With "claim" false a finished challenge is collected without a tap, which is why nothing is
    // tapped before both rewards arrive.
    Deal("trail", 0, R"({"claim": false})");
    Deal("stakes", 0, R"({"claim": false})");
    // Without an event the order completes both dealt challenges at once.
    Order("challengeComplete");
    // Noted before the machine opens, because the rewards are paid by themselves soon after.
    const int64_t before = CoinsOnServer();
    Open();
    WaitToRead(In("Counter/Label"), "1/4");
    WaitUntil("both are paid",
              [&] { return CoinsOnServer() == before + Reward("trail", 0, 5) + Reward("stakes", 0, 5); });
    ExpectServersBalance();
    Advance(2);
    Picture("two");
    // The neighbours offered above fill the rail. Its lower edge has to stay more than one unit
    // above the centre of the spin button.
    EXPECT_GT(WaitFor("RightRail/Challenges").WorldRect().min.y, WaitFor("Bar/Spin").Position().y + 1)
        << "a full rail shrinks";
    // Three seconds are left of the day: the indicator first tells that time is up, then starts
    // again with a counter at zero.
    Order("challengeTime", R"({"seconds": 3})");
    WaitFor(In("TimeIsUp"));
    WaitUntil("both start anew", [&] { return Read(In("Counter/Label")).starts_with("0/"); });
    EXPECT_FALSE(Find(In("TimeIsUp")));
    // Version 1 sends a request for each of the two rewards, where version 2 asks for two at once
    // with a single one.
    EXPECT_EQ(Collects(), 2);
}

TEST_F(ChallengesJourney, WhatCanBeClaimedNoLongerSaysWhatToDo) {
    Begin(1, 5);
    Order("challengeComplete");
    Open();
    WaitFor(In("Claim"));
    // Looks about forty times in eight seconds, since a tooltip that comes and goes would escape a
    // single look. The text after << is read just on failure, when the bubble exists.
    for (double seconds = 0; seconds < 8; seconds += 0.2, Advance(0.2, 0.1))
        ASSERT_FALSE(Find(In("Tooltip/Bubble"))) << Read(In("Tooltip/Bubble"));
}

TEST_F(ChallengesJourney, WhoLeavesWhileTheCoinsFlyKeepsEveryReward) {
    Offer("lottery");
    Offer("blast");
    Begin(1, 3);
    Order("blast", R"({"picks": 0, "seconds": 0})"); // the picks won open the next event
    Deal("trail", 0, R"({"lotteryTickets": 5, "blastPicks": 4})");
    Complete("trail");
    Open();
    const int64_t before = CoinsOnServer();
    Claim();
    // Waits for the server's payment and leaves 0.3 seconds later, while the client is still
    // showing the coins.
    WaitUntil("it is paid", [&] { return CoinsOnServer() == before + Reward("trail", 0); });
    Advance(0.3);
    GoHome();
    ExpectServersBalance();
    WaitToRead("BlastButton/Badge", "7");
    // The second visit shows that the step moved on to 1/4 and that the five tickets from the deal
    // arrived although the first visit was cut short.
    Open();
    WaitToRead(In("Counter/Label"), "1/4");
    WaitToRead("Drum/Plate/Tickets", "5");
    Lose();
}

TEST_F(ChallengesJourney, APrizeThatIsNoLongerListedDoesNotWaitForItsAnswerForEver) {
    Begin(1, 2);
    Deal("trail", 3, R"({"miniGame": false})");
    Complete("trail");
    Open();
    Claim();
    WaitFor("Beat/Collect");
    Order("push", R"({"command": "KICK_TO_LOBBY"})");
    WaitUntilGone("MoonVaultHUD");
    // The collect will be answered under another command name, so the popup doesn't get the answer
    // it waits for. This has to be ordered before the tap that sends the request.
    Order("answer", R"({"command": "COLLECT_CHALLENGES_V2", "as": "NOTHING"})");
    Tap("Beat/Collect");
    // The empty list takes the prize away, and that alone has to close the popup.
    Order("push", R"({"command": "GET_CHALLENGES_V2_DATA", "params": {"challenges": []}})");
    WaitUntilGone("ChallengesFinalRewardPopup");

    // A default ChallengeData belongs to no listed challenge, so the tap has to close the popup at
    // once.
    const auto ofNobody = std::make_shared<App::ChallengePopupSettings>(App::ChallengeData());
    Get<App::IPopupManager>().ShowPopup("ChallengesFinalRewardPopup", ofNobody);
    Tap("Beat/Collect");
    WaitUntilGone("ChallengesFinalRewardPopup");
}

TEST_F(ChallengesJourney, TheFirstVersionPaysOnceWhateverBefallsTheAnswer) {
    ProbeCollects(1);
}

TEST_F(ChallengesJourney, SlotsPayOnceWhateverBefallsTheAnswer) {
    ProbeCollects(2);
}

TEST_F(ChallengesJourney, TheSingleIndicatorPaysOnceWhateverBefallsTheAnswer) {
    ProbeCollects(3);
}

TEST_F(ChallengesJourney, ARefusedCollectIsNotRepeatedAndAutomaticSpinsGoOn) {
    Begin(1, 2);
    Deal("trail", 0, R"({"claim": false, "target": 2})");
    Open();
    // The client is told 2 of 2 although no spin has been made. It asks for the reward by itself,
    // and the server, which has counted none, refuses.
    Order(
        "push",
        R"({"command": "UPDATE_CHALLENGES_V2", "params": {"challengeProgress": [{"challengeId": "trail-2", "progress": 2}]}})");
    // Two seconds give the client time to repeat the request, which it must not do.
    Advance(2);
    EXPECT_EQ(Collects(), 1);
    EXPECT_FALSE(Find(In("Claim")));

    // Three results are forced before the automatic spins start, and these are stopped as soon as
    // the third request is out.
    for (int spin = 0; spin < 3; ++spin)
        Force("lose");
    Session().SlotEngineAPI().SetAutoSpinCount(10);
    Session().SpinClck();
    WaitUntil("three have run", [&] { return Requests("SES_SPIN") == 3; });
    Session().CancelAutoSpin();
    WaitForTheEnd();
    // The spins have now truly reached the target of 2, and after the refusal the reward waits for
    // a tap.
    Claim();
    WaitToRead(In("Counter/Label"), "1/4");
}

TEST_F(ChallengesJourney, SlotsTurnExplainThemselvesAndPay) {
    Begin(2, 5);
    Open();
    WaitToRead(Tooltip("crown-1", "Reward/Lines/Task"), "Spin 1,000 times");
    Advance(0.4);
    Picture("tooltips");
    WaitUntilGone("Tooltips/Card");
    Drag("Carousel", {-120, 0}, 0.1);
    Advance(1.2);
    Tap("Carousel");
    WaitToRead("RaiseBet/Bet", "5K");
    Advance(0.4);
    Picture("raise");
    // Nine seconds pass without the carousel turning the open tooltip away.
    Skip(9s);
    EXPECT_TRUE(Find("RaiseBet")) << "it stands still while a tooltip is open";
    // The loop relies on the bet steps landing on exactly 5,000; the tooltip goes once the bet it
    // asked for is set.
    while (Read("bbBetAmountText") != "5,000")
        Tap("MoreBet");
    EXPECT_FALSE(Find("RaiseBet")) << "the player has done so";
    Tap("Carousel");
    Lose();
    WaitToRead(Bar("trail-2"), "1/15");

    // Two at once: one request, and no way home while their coins fly.
    Deal("trail", 1);
    Deal("orchard", 0);
    Advance(0.5);
    int64_t before = CoinsOnServer();
    Complete("trail");
    Complete("orchard");
    Advance(1.2);
    Picture("completed");
    WaitUntil("both are paid",
              [&] { return CoinsOnServer() == before + Reward("trail", 1, 5) + Reward("orchard", 0, 5); });
    Advance(0.5);
    // The server has paid both, but the exit stays shut until the coins have finished flying.
    EXPECT_FALSE(CanLeave());
    EXPECT_EQ(Collects(), 1);
    ExpectServersBalance();
    WaitUntil("the way home is open", [&] { return CanLeave(); });

    // What was reached in time is paid after the day's end too.
    Deal("crown", 0, R"({"miniGame": false, "scratchCard": true, "vip": 5})");
    Complete("crown");
    Tap("Beat/Claim");
    WaitToRead("Prize/Coins", NumberExtensions::FormatWithCommas(Reward("crown", 0, 5)));
    Advance(0.6);
    Picture("rewards");
    Order("challengeTime", R"({"seconds": 1})");
    Advance(1.5);
    // Noted after the day has ended with the prize still on screen, so the difference shows that
    // the late tap is paid in full.
    before = CoinsOnServer();
    Tap("Beat/Collect");
    WaitFor("ScratchCardPopup");
    EXPECT_EQ(CoinsOnServer(), before + Reward("crown", 0, 5));
}

TEST_F(ChallengesJourney, ItsTimeRunsOutWhileTheComputerSleeps) {
    Begin(1, 2);
    Open();
    WaitToRead(In("Tooltip/Bubble/Label"), "Min. Bet 500");
    WaitUntilGone(In("Tooltip/Bubble"));
    Order("challengeTime", R"({"seconds": 7200})");
    Advance(1, 0.1);
    // Moves the clock an hour in one step: 7200 seconds less 3600 leave at most one hour on the
    // timer.
    SetClock(1h);
    TapIndicator();
    WaitFor("Content/Timer/Left");
    // Comparing text works here because the fields are padded with zeros: "00:59:58" sorts before
    // "01:00:00".
    EXPECT_LE(Read("Content/Timer/Left"), "01:00:00");
}

TEST_F(ChallengesJourney, WhatARoundHasCompletedIsPaidAfterARestartInIt) {
    Begin(2, 2);
    // One free spin reaches the target and no tap is needed, so the request's timing depends on
    // the round alone.
    Deal("trail", 0, R"({"counts": "freeSpins", "target": 1, "claim": false})");
    Open();
    WaitToRead(Tooltip("trail-2", "Reward/Lines/Task"), "Spin 1 time");
    Spin("free_spins");
    ClosePopup("won");
    Advance(4, 0.1);
    EXPECT_EQ(Collects(), 0) << "not within the round";
    // The app is closed in the middle of the free spins. After the restart the recovered round is
    // finished first, and the collect follows it.
    CloseApp();
    EnterLobby();
    Open();
    ClosePopup("recovered");
    WaitUntil("it is asked for", [&] { return Collects() == 1; });
    ExpectServersBalance();
    Lose();
}

TEST_F(ChallengesJourney, SlotsShowThePopupThatAWinNames) {
    ExpectWinPopup(2);
}

TEST_F(ChallengesJourney, TheSingleIndicatorShowsThePopupThatAWinNames) {
    ExpectWinPopup(3);
}

TEST_F(ChallengesJourney, ATooltipLeadsToTheMachineThatCounts) {
    Begin(2, 3);
    Deal("trail", 0, R"({"symbol": "F"})");
    Open();
    Tap("Bar/Info");
    WaitFor(Bar("orchard-2")); // the carousel has turned before its first card could come
    Tap("Paytable/Close");
    WaitFor("Tooltips/Card/Reward/Symbol");
    Tap("Reward/More");
    WaitFor("Info/Card");
    Picture("more");
    Tap("Carousel");
    Drag("Carousel", {120, 0}, 0.1);
    Advance(1.2);
    Tap("Carousel");
    WaitFor("ChangeMachine/Go");
    Advance(0.5);
    Picture("elsewhere");
    Tap("ChangeMachine/Go");
    WaitUntil("the other machine loads", [&] { return Get<ISlotMachineManager>().ActiveMachineId().Value() == 102; });
    WaitForTheMachine();
    Lose();
    WaitToRead(Bar("orchard-2"), "1/30");

    // A new day replaces the challenges while the machine is open, so another trail challenge
    // appears with nothing counted.
    Order("challengeTime", R"({"seconds": 1})");
    WaitToRead(Bar("trail-4"), "0/15");
}

TEST_F(ChallengesJourney, TheSingleIndicatorPaysEachStepItsOwnReward) {
    Begin(3, 1);
    Deal("trail", 1);
    Open();
    WaitToRead(In("Plate/Line"), "lv. 2");
    Order("levelUp");
    // Step 1 was dealt, so one of four already counts as done once the level unlocks the
    // challenge.
    WaitToRead(In("Counter/Label"), "1/4");
    TapIndicator();
    WaitFor("Board/Close");
    Advance(0.8);
    Picture("promotion");
    Tap("Board/Close");
    Complete("trail");
    WaitToRead(In("Tooltip/Bubble/Label"), "Win 25 times");
    ExpectServersBalance();

    WaitUntilGone(In("Tooltip/Bubble"));
    Deal("trail", 3, R"({"miniGame": false, "diro": true})");
    Complete("trail");
    Advance(0.5);
    const int64_t before = CoinsOnServer();
    Claim();
    // Checked in this order because the exit shuts when the coins start and opens again by the
    // time the dial is gone.
    WaitUntil("no way home while the coins fly", [&] { return !CanLeave(); });
    WaitUntilGone(In("Dial"));
    EXPECT_EQ(CoinsOnServer(), before + Reward("trail", 3));
    EXPECT_TRUE(CanLeave());
    WaitFor("DiroInfoPopup");
}

TEST_F(ChallengesJourney, WhoAsksWhatItIsAboutDuringARoundSeesTheWinFirst) {
    Begin(3, 2);
    Open();
    // Twelve seconds let the indicator's own announcement pass, so that it can't be mistaken for
    // the answer to the tap.
    Advance(12, 0.1); // it has told of itself
    Spin("big");
    WaitUntil("it spins", [this] { return IsSpinning(); });
    TapIndicator();
    WaitForTheEnd();
    // The tap fell into the spin, so its popup has to wait: no loading sign may cover the win.
    EXPECT_FALSE(Get<ILoadingManager>().CrownLoadingVisible.Value()) << "over the win";
    Tap("RegularOffer/Board/Close");
}

TEST_F(ChallengesJourney, TheTestersPanelPlaysWithoutTheServer) {
    Begin(1, 1);
    Get<IPopupManager>().ShowPopup("ChallengesV2TestingPanel");
    Tap("List/Send");
    WaitToRead(Bar("d1"), "99%");
    WaitFor(Tooltip("d1", "RaiseBet"));
    Advance(0.4);
    Picture("panel");
    WaitUntilGone("Tooltips/Card");
    Tap(InSlot("d1", "Main/Touch"));
    Tap(InSlot("e1", "Main/Touch"));
    Tap("Desk/Bet");
    // A new bet on the panel changes the tooltip of d1 from raising the bet to its reward.
    Type("0");
    Tap("SetBet");
    WaitFor(Tooltip("d1", "Reward"));
    Tap("Desk/Machine");
    Type("7");
    Tap("SetMachine");
    WaitFor(Tooltip("e1", "ChangeMachine"));
    Tap("Update/Send");
    WaitToRead(Bar("a1"), "12/20");
    Tap("Update/Send"); // the other one's turn in front
    WaitToRead(Bar("b1"), "15K/20K", 2);
    Tap("Update/Presets");
    // The presets are found by position, so the last one gets a name by which it can be tapped.
    WaitFor("View/Items").Children().back()->SetName("Completed");
    Tap("Items/Completed");
    Tap("Update/Send");
    WaitUntilGone("Challenge - b1");
    Tap("Beat/Claim");
    WaitUntilGone("Challenge - d1");
    Tap("ChallengesV2TestingPanel/Close");
    WaitUntilGone("ChallengesV2TestingPanel");
    EXPECT_EQ(Requests("CHALLENGES_V2"), 0);
}

// The pairs fix the rounding. A half goes to the even ten: 25 seconds show 20s and 35 show 40s,
// just as 900 and 1500 seconds, 15 and 25 minutes, both show 20m. Below ten minutes full minutes
// are cut, so 599 seconds show 9m.
TEST(Challenges, TheCountdownIsRounderTheShorterItIs) {
    for (auto [seconds, shown] : std::initializer_list<std::pair<double, std::string_view>>{{-3, "0s"},
                                                                                            {15, "15s"},
                                                                                            {25, "20s"},
                                                                                            {35, "40s"},
                                                                                            {75, "1m"},
                                                                                            {599, "9m"},
                                                                                            {900, "20m"},
                                                                                            {1500, "20m"},
                                                                                            {3600, "60m"},
                                                                                            {3725, "01:02:05"},
                                                                                            {86'400, "1 Day"},
                                                                                            {172'800, "1 Day"},
                                                                                            {302'400, "3 Days"}})
        EXPECT_EQ(ChallengesV2Helpers::FormatTimeLeft(seconds), shown) << seconds;
}

}
