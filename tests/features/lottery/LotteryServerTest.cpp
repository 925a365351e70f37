/*
 * Checks the lottery's rules at the server itself, through a guest that sends requests and reads
 * the answers, with no app in between. The seed and the clock are fixed, so time passes by the
 * skip order or by a new server with a later clock. The database belongs to the fixture and
 * outlives a server, which lets the tests see what is kept across a restart. Payment and the
 * telling of a result are checked apart: coins are booked once, even if nobody is connected to
 * hear it.
 */
#include "tests/server/ServerData.h"
#include "tests/server/ServerFixture.h"

using namespace Runtime;

struct LotteryServerTest : Tests::ServerFixture {
    void Start() {
        server.emplace(Server::Settings{.database = database, .seed = 5, .now = [] { return int64_t(1e12); }});
        Order(*server, "offer", R"({"room": false})");
    }
    JsonView Info(Guest& guest) { return Ask(guest, "GET_LOTTERY_INFO")["lotteryInfo"]; }

    // Optional, so that a test can replace it: emplace destroys the running server and starts
    // another on the same database.
    std::optional<Server::GameServer> server;
};

TEST_F(LotteryServerTest, OnlyLuckySymbolsInTheWindowEarnTickets) {
    Start();
    auto guest = SignIn(*server, "phone");
    Info(*guest);
    struct Case {
        std::string_view what;
        int machine;
        int64_t bet;
        std::string_view reels;
        int64_t total;
    };
    // The first letter of a reel lies above the window. "RRRA" and "ARAA" hold four R but show
    // three, which earns nothing, while "ARRA" and "ARAR" show 2 + 2 = 4 and earn a ticket. The
    // second case has already brought one, so the zeros after it mean a spin without tickets and
    // not the count so far.
    for (auto& [what, machine, bet, reels, total] : {
             Case{"one is above the window", 101, 1000, R"("RRRA", "ARAA")", 0},
             Case{"four at the least bet", 101, 500, R"("ARRA", "ARAR")", 1},
             Case{"below the least bet", 101, 200, R"("ARRA", "ARAR")", 0},
             Case{"a machine that takes no part", 102, 1000, R"("ARRA", "ARAR")", 0},
             Case{"a high bet", 101, 5000, R"("ARRR", "ARAR")", 5},
         }) {
        Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", machine));
        Order(*server, "round",
              fmt::format(R"({{"result": {{"game_results": [{{"final_reel_symbols": [{}]}}]}}}})", reels));
        const JsonView spin = Ask(*guest, "SES_SPIN", KeyValueObject().Put("bet", bet).Put("slotId", machine));
        EXPECT_FALSE(spin["error"].Exists()) << what;
        EXPECT_EQ(spin["newTotalTickets"].Integer(), total) << what;
    }
}

TEST_F(LotteryServerTest, TheLastAnswerOfARoundTellsItsTickets) {
    constexpr int Tidewhisper = 104;
    Start();
    auto guest = SignIn(*server, "phone");
    Info(*guest);
    Order(*server, "change", R"({"Level": 3})");
    Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", Tidewhisper));
    Order(*server, "luckySpin");
    Order(*server, "round", R"({"kind": "choices"})");
    // The round takes two requests, one with the bet and one with bet 0 for the choice. Both must
    // answer 1: the free one neither loses the ticket nor adds another.
    for (int bet : {1000, 0}) {
        const auto spin = KeyValueObject().Put("bet", bet).Put("slotId", Tidewhisper).Put("choiseIndex", 1);
        EXPECT_EQ(Ask(*guest, "SES_SPIN", spin)["newTotalTickets"].Integer(), 1) << bet;
    }
}

TEST_F(LotteryServerTest, ADrawThatTheServerSleptThroughPaysOnce) {
    Start();
    auto guest = SignIn(*server, "phone");
    Info(*guest);
    Order(*server, "lotteryTickets", R"({"count": 100000000})");
    const int64_t before = Coins(*server);
    // The guest goes first, as it is signed in at the server that the next line destroys.
    guest.reset();
    server.emplace(Server::Settings{.database = database, .seed = 5, .now = [] { return int64_t(1e12 + 3e8); }});

    guest = SignIn(*server, "phone");
    EXPECT_EQ(Info(*guest)["currentTickets"].Integer(-1), 0);
    const JsonView facts = Tests::ServerData("lottery");
    // The pool has grown for a whole round. The share is a percentage, multiplied before the
    // whole-number division: 20 percent of 1,234 is 24,680 / 100 = 246.
    const int64_t pool = facts["pool"].Integer() + facts["duration"].Integer() * facts["coinsPerSecond"].Integer(),
                  prize = pool * facts["prizes"][0].Integer() / 100;
    EXPECT_EQ(guest->Last("LOTTERY_FINISHED")["lotteryResults"]["lotteryReward"].Number(), prize);
    EXPECT_EQ(Info(*guest)["endTime"].Integer(), 2700);
    // The Info call just above brought no result, so the one before it was told once.
    EXPECT_FALSE(guest->Last("LOTTERY_FINISHED").Exists());
    EXPECT_EQ(Coins(*server), before + prize);
}

TEST_F(LotteryServerTest, AResultIsToldAgainAfterALostConnectionAndPaidOnce) {
    Start();
    auto guest = SignIn(*server, "phone");
    Info(*guest);
    Order(*server, "lotteryTickets", R"({"count": 100000000})");
    const int64_t before = Coins(*server);
    Order(*server, "lotteryDraw", R"({"place": 1})");
    Order(*server, "skip", R"({"seconds": 1})"); // nobody hears it
    const int64_t after = Coins(*server);
    EXPECT_GT(after, before);
    for (bool isTold : {true, false}) {
        guest = SignIn(*server, "phone");
        Info(*guest);
        EXPECT_EQ(guest->Last("LOTTERY_FINISHED").Exists(), isTold);
        // The && makes the second Info run before the last message is looked up, so this sees that
        // asking again does not repeat the result.
        EXPECT_FALSE(Info(*guest).Exists() && guest->Last("LOTTERY_FINISHED").Exists());
        EXPECT_EQ(Coins(*server), after);
    }
}
