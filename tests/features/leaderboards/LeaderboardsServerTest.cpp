/*
 * Tests the leaderboards on the server alone, by asking it as a signed-in guest and ordering time
 * and scores directly. The subject is what happens to an ended board: its result is kept until it
 * is claimed, told at the next login and paid once.
 */
#include "server/core/Players.h"
#include "tests/server/ServerData.h"
#include "tests/server/ServerFixture.h"

namespace Tests {

using LeaderboardsServerTest = ServerFixture;

TEST_F(LeaderboardsServerTest, AnEndedBoardIsKeptUntilItsResultIsTaken) {
    // The database is named so that the test can look into the stored players beside the server.
    GameServer server({.database = database});
    auto guest = SignIn(server, "phone");
    Order(server, "leaderboard", R"({"score": 900000000})");
    // A second end adds nothing to the result that is waiting, so the count stays at 1. Once it is
    // claimed, a further end leaves nothing behind.
    for (std::size_t kept : {1, 1, 0}) {
        if (kept == 0) Ask(*guest, "CLAIM_LEADERBOARD_PRIZE", KeyValueObject().Put("type", std::string("DAILY")));
        Order(server, "finishLeaderboard");
        EXPECT_EQ(Server::Players(database).CommonNames("leaderboards.DAILY.").size(), kept);
    }
}

TEST_F(LeaderboardsServerTest, BoardsThatEndedMeanwhileAreSettledAtTheNextLoginOnce) {
    const auto type = [](std::string name) { return KeyValueObject().Put("type", name); };
    GameServer server({});
    auto guest = SignIn(server, "phone");
    auto leader = [&] { return Ask(*guest, "GET_LEADERBOARD_DATA")["weekly_board"]["entries"][0]["score"].Number(); };
    Order(server, "finishLeaderboard", R"({"type": "WEEKLY"})");
    const double atFirst = leader();
    Order(server, "skip", R"({"seconds": 1200})");
    EXPECT_NE(leader(), atFirst) << "rivals play on";
    EXPECT_FALSE(Ask(*guest, "FINISH_LEADERBOARD", type("DAILY_LEADERBOARD_KEY"))["success"].Bool()) << "no tester";

    Order(server, "leaderboard", R"({"score": 900000000})");
    const int64_t before = Coins(server);
    // The guest leaves first, and the server is given the chance to notice, so that the boards end
    // in the player's absence.
    guest.reset();
    Listen(server);
    Order(server, "skip", R"({"hours": 72})");
    // The first login is owed the day's prize, the second is not. The balance is the same after
    // both: one prize more than before.
    for (bool isOwed : {true, false}) {
        guest = SignIn(server, "phone");
        EXPECT_EQ(guest->Last("GET_LEADERBOARD_SUMMARY")["entries"][0]["is_current_user"].Bool(), isOwed);
        // Choosing to play on must not use up the prize, which is claimed right after.
        Ask(*guest, "LEADERBOARD_KEEP_PLAYING", type("DAILY_LEADERBOARD_KEY"));
        EXPECT_FALSE(Ask(*guest, "CLAIM_LEADERBOARD_PRIZE", type("WEEKLY"))["success"].Bool());
        EXPECT_EQ(Ask(*guest, "CLAIM_LEADERBOARD_PRIZE", type("DAILY"))["success"].Bool(), isOwed);
        EXPECT_EQ(Coins(server),
                  before + ServerData("leaderboards")["boards"]["DAILY"]["prizes"][std::size_t(0)].Integer());
    }
}

TEST_F(LeaderboardsServerTest, ATesterEndsABoardForEverybodyThere) {
    GameServer server({});
    auto other = SignIn(server, "tablet"), tester = SignIn(server, "phone");
    Order(server, "tester");
    // Signs in again after the order, so that the session is a tester's.
    tester = SignIn(server, "phone");
    Order(server, "leaderboard", R"({"type": "DAILY", "score": 1000})");
    EXPECT_TRUE(Ask(*tester, "FINISH_LEADERBOARD", KeyValueObject().Put("type", "DAILY"))["success"].Bool());
    Listen(server); // the other one hears it later
    for (auto& player : {&tester, &other})
        EXPECT_TRUE((*player)->Last("GET_LEADERBOARD_SUMMARY").Exists());
}

}
