/*
 * Sends the pot game's commands straight to a game server, with no app in between, and checks its
 * answers and the player's coins. One test plays a dealt game through its strikes to a single
 * payment; the other earns a game through a promotion and shows that a second request yields none.
 */
#include "tests/server/ServerFixture.h"

namespace Tests {

using DiroServerTest = ServerFixture;

TEST_F(DiroServerTest, EndsAtTheLastStrikeAndPaysWhatThePenaltiesLeftOnce) {
    GameServer server({});
    auto guest = SignIn(server, "phone");
    EXPECT_TRUE(Ask(*guest, "GET_DIRO_BONUS")["error"].Exists()) << "only testers get one for the asking";
    const std::string id(Order(server, "diro", R"({"pots": "mcsss", "open": false})")["id"].Text());
    auto ask = [&](std::string_view command, int32_t pot = 0) {
        return Ask(*guest, command, KeyValueObject().Put("diroId", id).Put("pos", pot));
    };
    auto pick = [&](int32_t pot) { return ask("COLLECT_DIRO_BONUS_ITEM", pot); };
    pick(0);
    // Pot 0 was the multiplier, and the answer names the coins before doubling, hence the factor
    // of 2.
    int64_t sum = pick(1)["item"]["coins"].Integer() * 2;
    // Pot 1 is already broken, and -1 and 40 are not on the board. None of them may change the sum
    // checked next.
    for (int32_t pot : {1, -1, 40})
        EXPECT_TRUE(pick(pot)["error"].Exists()) << pot;
    // Each strike takes its percentage of what the one before left, rounded down: 1,000 becomes
    // 900, then 675, then 338, as half of 675 is taken as 337.
    for (auto [pot, percent] : {std::pair{2, 10}, {3, 25}, {4, 50}})
        EXPECT_EQ(pick(pot)["sum_collected"].Integer(), sum -= sum * percent / 100);
    EXPECT_TRUE(pick(5)["error"].Exists());

    const int64_t before = Coins(server);
    EXPECT_EQ(ask("CASH_OUT_DIRO_BONUS")["sum_collected"].Integer(), sum);
    EXPECT_TRUE(ask("CASH_OUT_DIRO_BONUS")["error"].Exists());
    EXPECT_EQ(Coins(server), before + sum);
}

TEST_F(DiroServerTest, ItsPromotionComesByItselfAndDealsOneGame) {
    GameServer server({});
    auto guest = SignIn(server, "phone");
    Order(server, "offer", R"({"crm": true, "diro": true, "inbox": false})");
    Order(server, "levelUp", R"({"count": 3})");
    Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
    Ask(*guest, "SES_SPIN", KeyValueObject().Put("bet", int64_t(1000)).Put("slotId", 101));
    // The popups are asked for six times, five minutes apart, so the promotion gets several
    // chances to come up. The answers aren't looked at; the game dealt below is the proof.
    for (int visit = 0; visit < 6; ++visit) {
        Ask(*guest, "GET_POPUPS", KeyValueObject().Put("trigger", std::string("enter_lobby_exit_slot")));
        Order(server, "skip", R"({"seconds": 300})");
    }
    for (bool isDealt : {true, false}) {
        const std::string id(Ask(*guest, "GET_DIRO_BONUS")["diroId"].Text());
        EXPECT_EQ(!id.empty(), isDealt);
        Ask(*guest, "CASH_OUT_DIRO_BONUS", KeyValueObject().Put("diroId", id));
        Ask(*guest, "GET_POPUPS", KeyValueObject().Put("id", 22));
    }
}

}
