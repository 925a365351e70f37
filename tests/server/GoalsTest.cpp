#include "server/core/Goals.h"
#include "server/slots/Machines.h"

#include <gtest/gtest.h>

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
