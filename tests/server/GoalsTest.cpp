/*
 * Checks goals in two ways: Goal::Count is fed a fixed list of spins and its Progress compared,
 * and a running server is asked for the daily missions at each level of the economy data. In the
 * first test the order of the spins matters, since one without a bet belongs to the round before
 * it. In the second, each mission's smallest bet has to be among the bets of that level.
 */
#include "server/core/Goals.h"
#include "server/slots/Machines.h"
#include "tests/server/ServerData.h"
#include "tests/server/ServerFixture.h"

namespace Server {

TEST(Goals, CountWhatTheRoundsOfHighEnoughBetsBring) {
    const Machine here{.id = 1}, elsewhere{.id = 2};
    // A spin without a bet goes on with the round before it.
    const PlayedSpin spins[] = {{.machine = here, .bet = 100, .win = 2000, .winType = 3, .hasBonus = true},
                                {.machine = here, .win = 500, .winType = 4, .freeSpins = 8},
                                {.machine = here, .bet = 50, .win = 70, .winType = 1, .hasBonus = true},
                                {.machine = here, .win = 900, .winType = 3, .freeSpins = 5},
                                {.machine = elsewhere, .bet = 200, .win = 30, .winType = 1},
                                {.machine = here, .bet = 200}};
    struct Case {
        Goal goal;
        int64_t progress;
    };
    // Each goal is a copy, since Count changes it. The round of 50 and its free spins fall below a
    // MinBet of 100, so "win" gives 2000 + 500 + 30 = 2530. "bet" adds up to 550 but stops at its
    // Target of 500.
    for (auto [goal, progress] :
         {Case{{.Counts = "spins", .Target = 99}, 4},
          Case{{.Counts = "spins", .Target = 99, .MinBet = 100, .Machine = 1}, 2},
          Case{{.Counts = "bet", .Target = 500}, 500}, Case{{.Counts = "win", .Target = 9999, .MinBet = 100}, 2530},
          Case{{.Counts = "wins", .Target = 99}, 3}, Case{{.Counts = "bigWins", .Target = 99}, 2},
          Case{{.Counts = "bonuses", .Target = 99}, 2},
          Case{{.Counts = "freeSpins", .Target = 99, .MinBet = 100}, 8}}) {
        for (const PlayedSpin& spin : spins)
            goal.Count(spin);
        EXPECT_EQ(goal.Progress, progress) << goal.Counts;
    }
}

}

namespace Tests {

using GoalsOnTheServer = ServerFixture;

TEST_F(GoalsOnTheServer, AskOnlyForBetsThatCanBeChosen) {
    GameServer server;
    auto guest = SignIn(server, "phone");
    for (auto& [none, step] : ServerData("economy")["bets"].Entries()) {
        const int64_t level = step["level"].Integer();
        Order(server, "change", fmt::format(R"({{"Level": {}, "Coins": {}}})", level, int64_t(1e12)));
        Order(server, "missionDay");
        auto bets = FromJson<std::set<int64_t>>(step["steps"]);
        bets.insert(0); // for missions that count coins
        const Json missions(Ask(*guest, "GET_DAILY_RUSH_INFO")["dailyRushInfo"]["regular_missions"]);
        // Without this an answer with no missions would pass, as the loop would have nothing to
        // check.
        EXPECT_EQ(missions.View().Count(), ServerData("dailyrush")["missions"].Count());
        for (auto& [place, mission] : missions.View().Entries())
            EXPECT_TRUE(bets.contains(mission["min_bet"].Integer())) << "level " << level << ": " << mission.Write();
    }
}

}
