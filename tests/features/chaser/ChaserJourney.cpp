// The chaser bonus from the spin that starts it to its prize, or to the end of its time.
#include "app/core/texts/NumberExtensions.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

using namespace std::chrono_literals;

namespace {

class ChaserJourney : public Tests::RoadJourney {
protected:
    // The daily rush shares its place on the screen with the chaser, and the room supplies the
    // neighbour who speaks. Everything is offered before the lobby is entered.
    void SetUp() override {
        Offer("dailyrush");
        Offer("chaser");
        Offer("room");
        EnterLobby();
    }
    // Seeing the reels turn first keeps a machine that hasn't started from being taken for one
    // that has finished.
    void Play() {
        Spin("lose");
        WaitUntil("the reels turn", [this] { return IsSpinning(); });
        WaitForTheEnd();
        Advance(0.5, 0.1);
    }
    static int64_t Reward(std::size_t mission) {
        return Tests::ServerData("chaser")["missions"][mission]["coins"].Integer() * Tests::UsualBet();
    }
    // Claims and the banner's missions button both lead to the daily rush popup, which has to be
    // closed before the machine can be used again.
    void CloseMissions() {
        WaitFor("Body/Missions");
        Advance(1, 0.1);
        Tap("Body/Close");
        WaitUntilGone("DailyRushPopup");
    }
};

TEST_F(ChaserJourney, TakesTheDailyRushsPlaceUntilItIsClaimedOrItsTimeIsUp) {
    Order("change", R"({"Level": 4})");
    Open();
    WaitFor("RushIndicator");
    EXPECT_FALSE(Find("Chaser"));
    Play();
    WaitToRead("Banner/Task", "Spin 30 times, min. bet 500");
    EXPECT_EQ(Read("Banner/Reward"), App::NumberExtensions::FormatWithCommas(Reward(0)));
    EXPECT_TRUE(Read("Banner/Time").starts_with("00:19:"));
    Advance(0.4, 0.1);
    Picture("least-bet");
    EXPECT_FALSE(Find("RushIndicator"));
    Play();
    // One spin of 30 is 3.3 percent, shown as 3%.
    WaitToRead("Plate/Percent", "3%");
    Skip(20min);
    WaitUntilGone("Chaser");
    WaitFor("RushIndicator");
    Play();
    EXPECT_FALSE(Find("Chaser")); // the next one comes later

    // The spin above started mission 0, and each order moves on by one, so the third brings
    // mission 3. With 300 left of 100,000 it stands at 99.7 percent, which is cut to 99% and not
    // rounded up to done.
    Order("chaser");
    Order("chaser");
    Order("chaser", R"({"left": 300})"); // of 100,000
    WaitToRead("Banner/Task", "Bet 100K coins");
    EXPECT_EQ(Read("Plate/Percent"), "99%");
    Advance(0.4, 0.1);
    Picture("banner");
    Play();
    WaitFor("Chaser/Indicator/Claim");
    Picture("done");

    // What was done in time waits.
    GoHome();
    // An hour is well past the twenty minutes a chaser lasts, yet the finished one still waits.
    Skip(1h);
    Open();
    const int64_t before = CoinsOnServer();
    const int64_t checkpoint = Tests::ServerData("goldrush")["boards"][std::size_t(0)][std::size_t(0)][1].Integer();
    Tap("Chaser/Indicator/Dial");
    Order("company", R"({"chat": "Text_Fire"})");
    WaitFor("Seat1/Speech/Words");
    Advance(0.5, 0.1);
    EXPECT_TRUE(CanTap("Banner/Collect")) << "a neighbour speaks";
    Tap("Banner/Collect");
    // The answer to the collect comes twice; the balance below has room for one reward and one
    // checkpoint.
    Order("twice");
    WaitUntilGone("Chaser");
    Advance(0.6, 0.1);
    Snapshot("claimed");
    CloseMissions();
    EXPECT_EQ(CoinsOnServer(), before + Reward(3) + checkpoint) << "its points reach one";
    WaitFor("RushIndicator");

    // A new one is not taken for done, and leads to the daily missions.
    Order("chaser");
    Advance(1, 0.1);
    Tap("Banner/Missions");
    EXPECT_FALSE(Find("Chaser/Indicator/Claim"));
    CloseMissions();

    // The server refuses what only seemed to be done.
    const std::string id(PlayerOnServer()["Features"]["chaser"]["Open"]["Id"].Text());
    // The push tells the client 30 of 30, while the server's own count stays at zero.
    Order("push", fmt::format(R"({{"command": "CHALLENGE_PROGRESS", "params":
        {{"missionId": "{}", "type": "CHASER_BONUS", "progress": 30, "target": 30}}}})",
                              id));
    Tap("Chaser/Indicator/Claim");
    CloseMissions();
    // One request was paid above and one is refused here, after which the indicator falls back to
    // 0%.
    EXPECT_EQ(Requests("COLLECT_CHASER_BONUS"), 2);
    EXPECT_EQ(Read("Plate/Percent"), "0%");
    EXPECT_FALSE(Find("Chaser/Indicator/Claim"));

    Order("chaser", R"({"left": 0})");
    Tap("Chaser/Indicator/Claim");
    WaitUntilGone("Chaser");
    CloseMissions();
}

TEST_F(ChaserJourney, HidesNoMissionThatRunsOut) {
    Order("change", R"({"Level": 4})");
    Order("chaser");
    Order("mission", R"({"count": 5, "collected": true})");
    Open();
    Tap("MoreBet");
    for (int spin = 0; spin < 2; ++spin)
        Play();
    // While the chaser runs it covers the bonus mission, which returns with its 40 spins once the
    // twenty minutes are over.
    EXPECT_FALSE(Find("BonusIndicator"));
    Skip(20min);
    WaitToRead("BonusIndicator/Condition/Label", "40 SPINS LEFT");
    EXPECT_FALSE(Find("Chaser"));
    Skip(31min); // another one could come
    Play();
    // The spin counts for the bonus mission, and although enough time has passed no new chaser may
    // cover it.
    WaitToRead("BonusIndicator/Condition/Label", "39 SPINS LEFT");
    EXPECT_FALSE(Find("Chaser"));
    Picture("bonus-mission");

    Order("missionDay"); // whose bonus mission has half an hour
    Order("chaser");
    Order("mission", R"({"count": 5, "collected": true})");
    Skip(20min);
    // The twenty minutes under the chaser haven't used up the bonus mission's half hour.
    WaitToRead("BonusIndicator/Condition/Label", "00:29:59 Left");
}

}
