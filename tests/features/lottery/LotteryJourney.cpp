/*
 * Plays the lottery through the app's screens against a server that the tests can command. A test
 * prepares a state with Offer and Order, acts by taps and spins, and compares the screen with what
 * the server holds. The server pays a prize at the draw, while the screen keeps the old balance
 * until the prize is collected, so the tests read CoinsOnServer() before a draw and check the
 * difference afterwards. Results share the screen with the store, chests, level cards and the
 * daily wheel, and several tests check who waits for whom. Others cut the connection or close the
 * app around a draw, to see that its result is still told once.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/core/views/PrefabFactory.h"
#include "app/features/lottery/ILotteryDataManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/stage/Turns.h"
#include "tests/journeys/MachineJourney.h"

using namespace App;
using namespace Tests;
using NumberExtensions::FormatWithCommas;

// The lottery is offered before the lobby is entered, so that its button is there to wait for. A
// test that needs further features offers them before this SetUp runs, or closes the app and
// enters the lobby again.
struct LotteryJourney : RoadJourney {
    void SetUp() override {
        Offer("lottery");
        EnterLobby();
        WaitFor("LotteryButton");
    }
    void See(std::string_view path, std::string_view picture, double after = 0.5) {
        WaitFor(path);
        Advance(after, 0.1);
        Picture(picture);
    }
    // Fixes the place first and then moves the clock by a second, so that the draw falls due. In
    // the tests below places 1 to 3 bring a badge, 5 a low prize and 20 no prize.
    void Draw(int place) {
        Order("lotteryDraw", fmt::format(R"({{"place": {}}})", place));
        Skip(1s);
    }
    // Needs a result with a prize, since a lost one has a Play button instead. The balances are
    // compared once the popup has gone, because until the tap the screen may still show the coins
    // from before the draw.
    void Collect() {
        Tap("Prize/Go/Collect");
        WaitUntilGone("LotteryResultsPopup");
        ExpectServersBalance();
    }
    // Pushes a state to the client that need not be the server's own, so a test can choose the
    // times freely. fmt turns doubled braces into single ones: PushState(3, 100) sends endTime 3
    // and timeTillNextMileStone 100.
    void PushState(int endTime, int milestone) {
        Order("push", fmt::format(R"({{"command": "GET_LOTTERY_INFO", "params": {{"lotteryInfo":
            {{"isLotteryActive": true, "endTime": {}, "timeTillNextMileStone": {}}}}}}})",
                                  endTime, milestone));
        Frames(3);
    }
};

TEST_F(LotteryJourney, FromTheLobbyToATicketAndTheFirstPrize) {
    WaitFor("MoonVaultTile/Content/Lottery");
    Picture("lobby");
    Tap("LotteryButton");
    See("MoonVaultRow/Lucky/Symbol", "info");
    const std::string pool = Read("Stage/Pool/Amount");
    Frames(3);
    // Both sides are texts and compare character by character, so a larger amount counts as
    // greater while the number of digits stays the same.
    EXPECT_GT(Read("Stage/Pool/Amount"), pool);
    EXPECT_EQ(Read("Place2/Share"), "20%");
    Tap("ShowRules");
    Tap("WyrmhoardRow");
    See("ShowPrizes", "rules");
    EXPECT_EQ(Read("WyrmhoardRow/Unlock"), "Level 2");
    Tap("MoonVaultRow");
    WaitForTheMachine();

    See("Tips/Scale", "bet-bar");
    Tap("LessBet"); // exactly the least
    Frames(2);
    EXPECT_FALSE(Find("Tips/Raise"));
    Tap("LessBet");
    WaitToRead("Tips/Raise/Value", "MIN BET: 500");
    See("Tips/Raise", "raise");
    Order("luckySpin");
    // This spin is made below the least bet of 500, so the count must still be 0 after it. Three
    // steps up, the next spin earns two tickets.
    Spin("lose");
    WaitForTheEnd();
    for (int step = 0; step < 3; ++step)
        Tap("MoreBet");
    WaitToRead("Drum/Plate/Tickets", "0");
    Spin("lose");
    See("Won/Ticket", "ticket", 0.7);
    // The paper's upper edge has to stay under the lower edge of the bar, so the raised ticket
    // does not cover the balance.
    EXPECT_LT(WaitFor("Ticket/Raised/Paper").WorldRect().max.y, WaitFor("TopHud/Bar").WorldRect().min.y);
    WaitToRead("Drum/New", "+2");
    EXPECT_EQ(Read("Drum/Plate/Tickets"), "2");
    See("Drum/New", "earned", 0.3);

    WaitUntilGone("Tips/Scale");
    Tap("Panel/Drum");
    See("Tips/Countdown", "countdown");
    // Taps on the drum take turns: the first shows the countdown, the second puts it away and the
    // third shows the pool.
    Tap("Panel/Drum");
    WaitUntilGone("Tips/Countdown");
    Tap("Panel/Drum");
    See("Tips/Pool", "pool");
    Tap("Tips/Pool/Info");
    WaitToRead("Stage/Tickets/Count", "2");

    const int64_t before = CoinsOnServer();
    Draw(1);
    See("Round/Shuffle", "shuffle");
    EXPECT_FALSE(Find("LotteryInfoPopup"));
    EXPECT_FALSE(Find("Panel/Drum"));
    See("Winner/Crowned", "winner", 0.4);
    See("Badge/First", "first", 1.2);
    EXPECT_EQ(Read("Prize/Amount"), FormatWithCommas(CoinsOnServer() - before));
    // The server has paid by now, but the screen must not give the result away before the prize is
    // collected.
    EXPECT_EQ(CoinsOnScreen(), before);
    Collect();

    Skip(20s); // the next one opens
    WaitToRead("Drum/Plate/Tickets", "0");
    GoHome();
    Open("CinderOrchard");
    // Without a count the order gives one ticket, as the drum shows at the end. It is given in a
    // machine that has no drum, so the next machine has to pick the count up by itself.
    Order("lotteryTickets");
    Advance(0.3, 0.1);
    EXPECT_FALSE(Find("Panel/Drum"));
    GoHome();
    Open();
    WaitToRead("Drum/Plate/Tickets", "1");
}

struct LotteryAmongOthers : LotteryJourney {
    // The base enters the lobby at once, so the other two features have to be offered before it
    // runs.
    void SetUp() override {
        Offer("promoboxes");
        Offer("royalchests");
        LotteryJourney::SetUp();
    }
};

TEST_F(LotteryAmongOthers, ItsPromoBoxLeadsFromMachineToMachineUntilTheDrawIsDue) {
    Order("levelUp");
    WaitFor("Box1/Dots");
    WaitUntilGone("Box1/Loading");
    Advance(1, 0.1);
    Drag("Box1/Page", {-260, 0}, 0.5);
    See("Box1/Page", "promo", 1);
    Tap("Box1/Page");
    Tap("MoonVaultRow");
    WaitForTheMachine();
    // Two steps down lead below the least bet, which brings the tip whose Info button is needed
    // next.
    Tap("LessBet");
    Tap("LessBet");
    Advance(0.4, 0.1); // it slides out
    Tap("Tips/Raise/Info");
    Tap("WyrmhoardRow");
    WaitUntilGone("Panel/Drum");
    WaitForTheMachine();
    See("Panel/Drum", "beside-chests");
    EXPECT_FALSE(Find("Tips/Scale")) << "it waits for the chests, which have its room";
    WaitUntilGone("Cards/Panel");
    WaitFor("Tips/Scale");

    Order("lotteryTickets", R"({"count": 100000000})");
    // A full round lasts 2700 seconds, or 45 minutes. Skipping 2680 of them stops short of the
    // draw, and the rest passes in the wait. No place is ordered here: the test counts on the huge
    // number of tickets to bring the first one.
    Skip(45min - 20s);
    WaitFor("Badge/First");
    Collect();
}

TEST_F(LotteryAmongOthers, AMissedDrawAndTheDaysWheelDoNotComeTogether) {
    Offer("wot");
    Order("lotteryTickets");
    Order("lotteryDraw", R"({"place": 20, "seconds": 60})");
    CloseApp();
    Skip(24h);
    EnterLobby();
    int views = 0;
    // Looks at the screen every tenth of a second, about eighty times. The count of views proves
    // in the end that at least one of the two did appear, for otherwise the check inside would
    // hold for an empty screen too.
    for (double seconds = 0; seconds < 8; seconds += 0.1, Advance(0.1)) {
        const bool hasResult = Find("LotteryResultsPopup"), hasWheel = Find("WOTScreen");
        EXPECT_FALSE(hasResult && hasWheel);
        views += hasResult || hasWheel;
    }
    EXPECT_GT(views, 0);
}

TEST_F(LotteryJourney, BoughtTicketsWinWhileTheGameIsClosed) {
    Order("popup", R"({"id": 12})");
    Tap("BenefitsOffer/Board/Go/Button");
    Tap("Go/Collect");
    WaitUntilGone("PurchaseSuccessPopup");
    WaitFor("Funfair"); // the pack's game
    Advance(1.5, 0.05);
    // The count is read once and also names the ducks: with 3 shots the loop hits ducks 3, 2 and
    // 1, so no duck is shot twice.
    for (int shots = std::stoi(Read("Shots/Count")); shots > 0; --shots) {
        Tap(fmt::format("Ducks/{}/Duck", shots));
        Advance(0.8, 0.05);
    }
    WaitUntilGone("Funfair");
    Tap("Continue"); // the pack's points have brought a tier
    ExpectServersBalance();
    WaitUntil("the tickets are known",
              [this] { return Get<ILotteryDataManager>().LotteryData.Value()->CurrentTickets == 20; });
    const int64_t before = CoinsOnServer();
    // The draw is due in a minute, which leaves time to close the app first. It then falls into
    // the three skipped hours, with no client there to hear of it.
    Order("lotteryDraw", R"({"place": 5, "seconds": 60})");
    CloseApp();
    Skip(3h);
    StartApp();
    See("Stage/Low", "low-prize", 1.2);
    EXPECT_GT(CoinsOnServer(), before);
    EXPECT_EQ(Read("Prize/Amount"), FormatWithCommas(CoinsOnServer() - before));
    Collect();
    Tap("LotteryButton");
    WaitToRead("Stage/Tickets/Count", "0");
}

TEST_F(LotteryJourney, LostDrawsThatHadToWaitLeaveTheReelsFreeAndAreToldAsOne) {
    Open();
    for (int draw = 0; draw < 2; ++draw) {
        // Uses up the turns, so that the result of the draw cannot show at once.
        Get<Turns>().Take(Turns::MostInARow); // as after a login with much to tell
        Draw(20);
        Skip(20s); // the next one opens
        // Three seconds more than the free moment, so a result that merely waited for its turn
        // would have appeared by now.
        Advance(Turns::FreeMoment + 3, 0.1);
        EXPECT_FALSE(Find("LotteryResultsPopup"));
    }
    GoHome();
    WaitFor("Stage/None");
    Tap("None/Go/Play");
    WaitUntilGone("LotteryResultsPopup");
    // Two draws were lost, yet after one popup no second one may follow.
    Advance(1, 0.1);
    EXPECT_FALSE(Find("LotteryResultsPopup"));
}

TEST_F(LotteryJourney, ADrawWaitsUntilTheChestBeforeItIsEmpty) {
    Offer("royalchests");
    // The chests are offered after SetUp has entered the lobby, so the app starts anew to have
    // them.
    CloseApp();
    EnterLobby();
    Order("levelUp");
    Order("chest", R"({"seconds": 1})");
    Tap("Slot1/Activate");
    Tap("Slot1/Open");
    WaitFor("RoyalChestsOpenPopup");
    Draw(2);
    Advance(3, 0.1);
    EXPECT_FALSE(Find("LotteryResultsPopup"));
    Tap("RoyalChestsOpenPopup/Panel/Go/Collect");
    Collect();
}

TEST_F(LotteryJourney, ItsCardComesAgainUntilItCouldBeRead) {
    // In the first round the store covers the card until it has gone, which does not count as
    // read, so it must come again. The second round leaves it in view, and the visit after that
    // must do without it.
    for (bool isCovered : {true, false}) {
        Open();
        WaitFor("Tips/Scale");
        if (isCovered) Tap("StoreButton");
        WaitUntilGone("Tips/Scale");
        if (isCovered) Tap("StoreScreen/Close");
        GoHome();
    }
    Open();
    for (double seconds = 0; seconds < 4; seconds += 0.1, Advance(0.1))
        ASSERT_FALSE(Find("Tips/Scale")) << seconds;
}

TEST_F(LotteryJourney, WhatItSaysOfALowBetStaysAtThatMachine) {
    // Wyrmhoard unlocks at level 2, so the player has to rise before it can be opened below.
    Order("levelUp");
    Open();
    WaitUntilGone("Tips/Scale", 60);
    Tap("LessBet");
    Tap("LessBet");
    WaitFor("Tips/Raise");
    GoHome();
    Open("Wyrmhoard");
    EXPECT_FALSE(Find("Tips/Raise"));
}

TEST_F(LotteryJourney, ALostConnectionLosesNoDraw) {
    Order("lotteryDraw", R"({"place": 20, "seconds": 2})");
    Order("drop");
    while (PlayerOnServer().View().IsObject()) {
    } // until the server has noticed
    Skip(2s);
    See("Stage/None", "no-prize", 0.8);
    EXPECT_FALSE(Find("Prize/Go/Collect"));
    Tap("None/Go/Play");
    WaitUntilGone("LotteryResultsPopup");

    Draw(2);
    WaitFor("Round/Shuffle");
    // The result has already arrived when the connection goes, so it must play on to its badge.
    Order("drop");
    See("Badge/Second", "second", 1.2);
    Collect();

    Order("stall"); // the server has not noticed yet, and tells it in vain
    Draw(3);
    Order("drop");
    WaitFor("Badge/Third");
    Collect();
}

TEST_F(LotteryJourney, APrizeThatWaitsWhenTheAppEndsIsToldAtTheNextStartAndOnlyThen) {
    const int64_t before = CoinsOnServer();
    Tap("StoreButton");
    WaitFor("StoreScreen");
    Draw(2);
    // Makes sure that the prize is already booked, so that the popup is missing because of the
    // store and not because the draw is late.
    WaitUntil("it is paid", [&] { return CoinsOnServer() > before; });
    Advance(3, 0.1);
    EXPECT_FALSE(Find("LotteryResultsPopup"));
    CloseApp();
    EnterLobby();
    WaitFor("Badge/Second");
    EXPECT_EQ(Read("Prize/Amount"), FormatWithCommas(CoinsOnServer() - before));
    // Collect() would wait for the popup to go. Here the app closes two frames after the tap, and
    // that must be enough for the result not to be told again.
    Tap("Prize/Go/Collect");
    Frames(2);
    CloseApp();
    EnterLobby();
    Advance(5, 0.1);
    EXPECT_FALSE(Find("LotteryResultsPopup"));
}

TEST_F(LotteryJourney, ADrawDuringASpinPaysOnceAndLeavesNoTicketsForTheNext) {
    Open();
    Order("luckySpin");
    Spin("lose");
    WaitUntil("the ticket is booked", [this] { return Requests("SES_SPIN") == 1; });
    Frames(3);
    Order("lotteryDraw", R"({"place": 1})");
    Frames(3);
    Order("twice");
    // Time moves by orders to the server with a few frames between them, so the draw, the next
    // round and the new level all come within one spin. The assertion on IsSpinning() guards this.
    Order("skip", R"({"seconds": 1})");
    Frames(3);
    Order("skip", R"({"seconds": 20})");
    Frames(3);
    Order("levelUp");
    ASSERT_TRUE(IsSpinning());
    // Waits for the level's card and then checks in steps of 0.2 seconds until it has gone.
    for (WaitFor("Card/Star/NewLevel"); Find("Card/Star/NewLevel"); Advance(0.2, 0.1))
        EXPECT_FALSE(Find("LotteryResultsPopup")) << "over the new level";
    Collect();
    Advance(1, 0.1);
    EXPECT_FALSE(Find("LotteryResultsPopup"));
    WaitToRead("Drum/Plate/Tickets", "0");
}

TEST_F(LotteryJourney, EarlyResultsWaitForTheCountdown) {
    auto pushResults = [this] {
        Order("push", R"({"command": "LOTTERY_FINISHED", "params": {"lotteryResults": {"popupType": 0}}})");
        Advance(1.5, 0.1);
    };
    auto goPlay = [this] {
        Tap("None/Go/Play");
        WaitUntilGone("LotteryResultsPopup");
    };
    // The round has three seconds left and pushResults takes 1.5 of them, so the popup may not be
    // there yet. goPlay then waits for it to come when the time is up.
    PushState(3, 100);
    pushResults();
    EXPECT_FALSE(Find("LotteryResultsPopup"));
    goPlay();
    EXPECT_FALSE(Find("LotteryButton"));

    PushState(1000, 1000);
    pushResults();
    PushState(0, 0); // it ends early
    goPlay();

    PushState(1000, 1000);
    PrefabFactory::Create("lottery/TestPanel", {&WaitFor("LotteryButton")}).SetPosition({});
    Tap("Finish");
    WaitToRead("None/TopWinner/Amount", "124,916,982");
    goPlay();
}

TEST_F(LotteryJourney, AMilestoneThatIsAlwaysDueIsAskedForOnceASecond) {
    // Ten answers are prepared, more than the three requests expected below, and each says that
    // the milestone is due now.
    for (int answer = 0; answer < 10; ++answer)
        Order("answer", R"({"command": "GET_LOTTERY_INFO", "params": {"lotteryInfo":
            {"isLotteryActive": true, "endTime": 100, "timeTillNextMileStone": 0}}})");
    const int before = Requests("GET_LOTTERY_INFO");
    PushState(100, 0);
    Advance(2.5, 0.05);
    // One request at the start and one after each of two seconds make three, and the fourth would
    // come after the 2.5 seconds. Asking in each frame would make about fifty.
    EXPECT_EQ(Requests("GET_LOTTERY_INFO") - before, 3);

    Order("calm");
    // An error must not end the asking. The prepared answers all say 0 and this one brings no
    // state, so a time above 0 at the end can only come from a later request.
    Order("answer", R"({"command": "GET_LOTTERY_INFO", "params": {"error": "out of order"}})");
    Advance(1, 0.05);
    Advance(11, 0.1);
    EXPECT_GT(Get<ILotteryDataManager>().LotteryData.Value()->TimeTillNextMilestone, 0) << "it has asked again";
}
