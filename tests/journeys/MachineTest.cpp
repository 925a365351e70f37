#include "runtime/text/Text.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;

// "STRIP=1" leaves a picture every tenth of a second, to see how it feels.
TEST_F(MachineJourney, Spins) {
    Picture("opened");
    for (auto kind : {"lose", "small", "anticipation"}) {
        Force(kind);
        const int64_t coins = visit->Coins();
        Tap("Bar/Spin");
        if (std::getenv("STRIP"))
            for (int i = 0; i < 50; ++i) {
                Advance(0.1);
                Picture(fmt::format("{}-{:02}", kind, i));
            }
        WaitForTheEnd();
        Advance(0.3);
        Picture(kind);
        EXPECT_EQ(Shown("main"), Answered(0));
        EXPECT_EQ(visit->Coins(), coins - 1000 + visit->Result()->total_coins_won);
    }
}

TEST_F(MachineJourney, StopsEarly) {
    auto seconds = [&](bool stops) {
        Force("lose");
        Tap("Bar/Spin");
        const double start = Time::Now();
        Advance(0.3);
        if (stops) Tap("Bar/Spin");
        WaitForTheEnd();
        Advance(1);
        EXPECT_EQ(Shown("main"), Answered(0));
        return Time::Now() - start;
    };
    const double whole = seconds(false);
    EXPECT_LT(seconds(true), whole - 0.5);
}

TEST_F(MachineJourney, Bets) {
    auto bet = [&] { return Find("bbBetAmountText")->Get<Text>()->GetText(); };
    EXPECT_EQ(bet(), "1,000");
    Tap("MoreBet");
    Advance(0.1);
    EXPECT_EQ(bet(), "2,000");
    Force("lose");
    Tap("Bar/Spin");
    WaitForTheEnd();
    EXPECT_EQ(visit->Coins(), 1'000'000 - 2000);
    Advance(1);
    for (int i = 0; i < 6; ++i)
        Tap("LessBet");
    Advance(0.1);
    EXPECT_EQ(bet(), "100") << "there is nothing below";
}

TEST_F(MachineJourney, CelebratesEachSizeOfWin) {
    for (auto kind : {"small", "medium", "big", "mega", "legendary"}) {
        Force(kind);
        Tap("Bar/Spin");
        WaitForTheEnd();
        Advance(2);
        Picture(kind);
        for (int i = 0; i < 2; ++i) { // the first tap shows the whole amount
            TapAt({0, 0});
            Advance(1.2);
        }
        Picture(std::string(kind) + "-over");
        EXPECT_EQ(Shown("main"), Answered(0));
    }
}

TEST_F(MachineJourney, SpinsByItself) {
    Drag("Bar/Spin", {}, 1.5); // held down
    Advance(0.5);
    Picture("choices");
    Tap("Choices/4");
    for (int i = 0; i < 3; ++i) {
        WaitUntil("the next spin has begun", [this] { return visit->IsSpinning(); });
        if (i == 1) Picture("running");
        WaitForTheEnd();
    }
    Tap("Bar/Spin"); // no more
    WaitForTheEnd();
    Advance(20);
    EXPECT_FALSE(visit->IsSpinning());
}

// Free spins are won, and won again while they run.
TEST_F(MachineJourney, PlaysFreeSpinsToTheirEnd) {
    Force("retrigger");
    Tap("Bar/Spin");
    ClosePopup("won");
    Advance(2.5);
    Picture("running");
    ClosePopup("summary");
    Advance(5);
    Picture("after");
    EXPECT_FALSE(visit->IsSpinning());
    EXPECT_EQ(visit->Coins(), 1'000'000 - 1000 + visit->Result()->total_coins_won);
    EXPECT_EQ(Shown("main"), Answered(0));
    EXPECT_EQ(Shown("free_spins"), Answered(Games() - 1));
}

TEST_F(MachineJourney, ShowsItsPaytable) {
    Tap("Bar/Info");
    for (int page = 1; page <= 3; ++page) {
        Advance(0.2);
        Picture(fmt::format("{}", page));
        Tap("Paytable/Right");
    }
    Tap("Paytable/Close");
    Advance(0.2);
    EXPECT_TRUE(CanTap("Bar/Spin"));
}
