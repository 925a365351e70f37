// The hourly bonus through its cycle, and the scratch card at its end.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/scratchcard/ScratchCardData.h"
#include "tests/journeys/AppJourney.h"
#include "tests/server/ServerData.h"

using namespace App;
using namespace std::chrono_literals;

namespace {

// The lobby is entered in the constructor, so each test begins with the bonus on screen and can
// give its orders at once.
class HourlyBonusJourney : public Tests::AppJourney {
protected:
    HourlyBonusJourney() { EnterLobby(); }

    // It holds on to the card object itself, not its name. When two cards are waiting, a search by
    // name at the end would find the second and never see the first one go.
    void ScratchAllAndCollect() {
        const Ref<SceneObject> card = &WaitFor("ScratchCardPopup");
        Advance(0.7);
        Tap("ScratchAll");
        WaitFor("Summary/Collect");
        Advance(0.7);
        beforeCollect();
        Tap("Summary/Collect");
        WaitUntil("the card has gone", [&] { return !card || !card->IsActive(); });
    }

    // Called just before the tap on Collect, so a test can disturb that very request. It starts as
    // an empty lambda because calling a std::function that holds nothing throws. The value stays
    // until it is replaced.
    std::function<void()> beforeCollect = [] {};
};

TEST_F(HourlyBonusJourney, FourTimesCoinsAndThenACardThatIsScratchedByHand) {
    int64_t before = CoinsOnServer();
    int step = 1;
    for (auto& [none, coins] : Tests::ServerData("hourlybonus")["coins"].Entries()) {
        WaitFor("HourlyBonus/Ready");
        EXPECT_TRUE(Find(fmt::format("Step{}/Light", step)));
        // The increment happens inside this check, so from here on step is one ahead of the round:
        // 2 means the first, 3 the second and 5 the fourth. In the first round Step1 is lit and
        // Step2 is not.
        EXPECT_FALSE(Find(fmt::format("Step{}/Light", ++step)));
        if (step == 2) Picture("ready");
        if (step == 3) Order("twice");
        Tap("HourlyBonus/Ready/Collect");
        WaitToRead("HourlyBonus/Won/Amount", NumberExtensions::FormatWithCommas(coins.Integer()));
        if (step == 2) Snapshot("won");
        WaitToRead("HourlyBonus/Timer", "00:59:58");
        ExpectServersBalance();
        if (step == 5) Picture("waiting");
        // before moves on by this round's coins within the comparison, so it is ready for the next
        // round. In the second round, where the order "twice" was given, it also shows that only
        // one payment was made.
        EXPECT_EQ(CoinsOnServer(), before += coins.Integer());
        Skip(1h);
    }
    Tap("HourlyBonus/Ready/Collect");
    WaitFor("ScratchCardPopup");
    Advance(0.7);
    Picture("card");
    auto rub = [this](const std::string& cell, float width) { // from one end to the other, in three strokes
        const Vec2 middle = WaitFor(cell).WorldRect().Center() * 100;
        // With a width of 900, each stroke runs from 450 left of the middle to 450 right of it.
        for (float y : {-55.0f, 0.0f, 55.0f})
            Stroke(middle + Vec2{-width / 2, y}, middle + Vec2{width / 2, y});
    };
    rub("Row1", 900);
    Snapshot("scratched");
    rub("Row2", 900);
    rub("Row3", 900);
    EXPECT_TRUE(CanTap("ScratchAll")) << "the multiplier is still covered";
    rub("Scratch/Bonus", 300);
    WaitFor("Wins", 1);
    Advance(1.6);
    Picture("rows");
    WaitFor("Summary/Collect");
    Advance(1);
    Picture("summary");
    const std::string total = Read("Summary/Total");
    // While the summary is open the balance on screen must not yet include the prize.
    EXPECT_EQ(CoinsOnScreen(), before);
    Tap("Summary/Collect");
    WaitUntilGone("ScratchCardPopup");
    // The summary shows a shortened number, so the server's gain is put into the same form before
    // the two are compared.
    EXPECT_EQ(total, NumberExtensions::FormatWithThousandsSuffix(double(CoinsOnServer() - before)));
    WaitFor("HourlyBonus/Timer");
    EXPECT_FALSE(Find("Step2/Light"));
}

TEST_F(HourlyBonusJourney, ItsHourIsNoLongerThanThatWhateverTheComputersClockSays) {
    auto collect = [this] {
        Tap("HourlyBonus/Ready/Collect");
        WaitToRead("HourlyBonus/Timer", "00:59:58");
    };
    collect();
    // Only the clock moves, without the hour being played through, and the bonus must be ready
    // within moments.
    SetClock(1h); // it has slept
    WaitFor("HourlyBonus/Ready", 2);

    SetClock(24h * 30);
    collect();
    // The clock falls back thirty days while the bonus is waiting. The timer may lose only the one
    // second that was played, from 58 to 57, so it can't depend on the computer's clock.
    SetClock(-24h * 30);
    Advance(1);
    EXPECT_EQ(Read("HourlyBonus/Timer"), "00:59:57");
    CloseApp();
    // The server restarts as well, so the remaining time has to outlive both sides.
    StopServer();
    StartServer();
    StartApp();
    WaitFor("HourlyBonus");
    EXPECT_TRUE(Read("HourlyBonus/Timer").starts_with("00:59:")) << "from its first frame on";
    Skip(1h);
    WaitFor("HourlyBonus/Ready");
}

TEST_F(HourlyBonusJourney, WhatIsRefusedLostOrLeftPaysOnceOrWaits) {
    // The answer below holds an error and no timeToNextBonus, which the app reports. The report is
    // announced before it can happen.
    ExpectError("timeToNextBonus: missing");
    Order("answer", R"({"command": "COLLECT_HOURLY_BONUS", "params": {"error": "out of order"}})");
    Tap("HourlyBonus/Ready/Collect");
    Advance(1);
    EXPECT_FALSE(Find("HourlyBonus/Won"));
    WaitFor("HourlyBonus/Timer");
    ExpectServersBalance();

    // Step 4 counts from 0, so the four coin rounds are behind and the next collect brings the
    // card.
    Order("hourlyBonus", R"({"step": 4})");
    WaitFor("HourlyBonus/Ready");
    Order("twice");
    Tap("HourlyBonus/Ready/Collect");
    beforeCollect = [this] {
        Order("answer", R"({"command": "COLLECT_SCRATCH_CARDS_BONUS", "params": {"error": "out of order"}})");
    };
    ScratchAllAndCollect();
    Advance(2);
    EXPECT_FALSE(Find("ScratchCardPopup")) << "a card that is told twice is one card";
    ExpectServersBalance();

    int64_t before = CoinsOnServer();
    Order("scratchCard");
    WaitFor("ScratchCardPopup");
    CloseApp();
    EnterLobby();
    WaitFor("ScratchCardPopup"); // it comes again
    CloseApp();
    // After eleven minutes the server has settled the abandoned card by itself: the coins are
    // there although Collect was never tapped.
    Skip(11min);
    EnterLobby();
    EXPECT_GT(CoinsOnServer(), before) << "the card that was never collected";
    before = CoinsOnServer();
    Order("drop"); // the app signs in once more
    Advance(1);
    ExpectServersBalance();
    EXPECT_EQ(CoinsOnServer(), before) << "it is paid once";

    ExpectError("the check for data integrity failed");
    Order("push", R"({"command": "COLLECT_SCRATCH_CARDS", "params": {"uuid": "x"}})");
    Advance(1);
    EXPECT_FALSE(Find("ScratchCardPopup"));

    // Two at once are played one after the other.
    Order("scratchCard");
    Order("scratchCard");
    // The hook still holds the refused answer from above and has to be emptied, so that the first
    // of the two cards is collected undisturbed.
    beforeCollect = [] {};
    ScratchAllAndCollect();
    // The second card is collected with the connection lost, and it must still close.
    beforeCollect = [this] { Order("lose"); };
    ScratchAllAndCollect();
}

TEST(ScratchCard, MustAddUp) {
    struct Case {
        std::string codes;
        std::vector<double> prizes;
        std::vector<bool> wins;
        double total;
        std::string failed;
    };
    // The multiplier is 2 throughout, so the first case adds up: (100 + 300) * 2 = 800. The others
    // each spoil one thing: a total of 801, a selected row without three equal letters, eight
    // codes instead of nine, a prize of 0.5, no selected prize at all, and the code K.
    for (auto& [codes, prizes, wins, total, failed] :
         {Case{"aaabbbeee", {100, 200, 300}, {true, false, true}, 800, ""},
          Case{"aaabcdeee", {100, 200, 300}, {true, false, true}, 801, "total reward"},
          Case{"aabbcdeee", {100, 200, 300}, {true, false, true}, 800, "total reward"},
          Case{"aaabcdee", {100, 200, 300}, {true, false, true}, 800, "data integrity"},
          Case{"aaabcdeee", {100, 0.5, 300}, {true, false, true}, 800, "prize amounts"},
          Case{"aaabcdeee", {100, 200, 300}, {false, false, false}, 800, "selected prizes"},
          Case{"aaabcKeee", {100, 200, 300}, {true, false, true}, 800, "scratch card codes"}}) {
        ScratchCardResponse card;
        for (char code : codes)
            card.ScratchCardCodes.emplace_back(1, code);
        card.PrizeList = prizes;
        card.SelectedPrizeList = wins;
        card.TotalReward = total;
        card.BonusMultiplier = card.MaxWin = 2;
        // The capture must begin before ScratchCardData is built, because its constructor does the
        // checking and logs the reason.
        Log::Capture log;
        EXPECT_EQ(ScratchCardData(card).IsDataValid, failed.empty()) << codes;
        EXPECT_NE(log.Text().find(failed), std::string::npos) << log.Text();
    }
}

}
