/*
 * Checks the summaries that SpinResults gives about a spin looked up by game id. The Results
 * helper plays a whole spin and stores it under id 0; the tests then query that id, or one with no
 * spin, for pick'em wins, finished free spins and wheels. Coin amounts are checked both with the
 * multiplier included and with it divided out.
 */
#include "engine/core/spin/SpinResults.h"

#include <gtest/gtest.h>

using namespace KVR::SlotEngine::Client;

namespace {

struct Results : SpinResults {
    // Plays all its games.
    explicit Results(std::string_view json) {
        // Takes the complete spin object, not just its lists, so a test can also set fields such
        // as total_coins_won.
        auto result = SDF::SpinResult::Read(json);
        while (result->HasNextGameResult())
            result->ProcessGameResult();
        gameIdToSpinResults[0] = result;
    }
};

}

TEST(SpinResults, WithoutASpinThereIsNothingToTell) {
    SpinResults none;
    // An id with no spin gives neutral answers: the main mode, no win, and a multiplier of 1
    // rather than 0.
    EXPECT_EQ(none.GetCurrentGameMode(0), "main");
    EXPECT_EQ(none.GetTotalWin(), 0);
    EXPECT_EQ(none.MaybeWonFreeSpins(0), nullptr);
    EXPECT_EQ(none.GetPickemMultiplier(0), 1);
    EXPECT_EQ(none.GetWheelCompletedData(0).totalWin, 0);
}

TEST(SpinResults, TellsWhatPicksWonBeforeTheirMultipliers) {
    Results spin(R"({"game_results": [{"type": "pickem", "coins_won": 7}, {"type": "slot", "game_mode_name": "main"},
                     {"type": "pickem", "coins_won": 300, "final_multiplier": 3},
                     {"type": "pickem", "coins_won": 500, "final_multiplier": 0}]})");
    // Only picks after the last slot game count, so the first 7 coins are left out: 300 + 500 =
    // 800.
    EXPECT_EQ(spin.GetPickemAllRoundsWinAmount(0, true), 800);
    // Without multipliers it is 300 / 3 + 500 = 600; a multiplier of 0 divides as 1.
    EXPECT_EQ(spin.GetPickemAllRoundsWinAmount(0, false), 600);
    EXPECT_EQ(spin.GetPickemAllRoundsWinAmount(1, true), 0);
}

TEST(SpinResults, TellsWhatAFinishedBonusWon) {
    // 100 / 3 is cut to 33 whole coins, while a multiplier of 0 is shown as 1 and leaves 100.
    for (auto [multiplier, shown, coins] : {std::tuple(3, 3, 33), {0, 1, 100}}) {
        Results free(fmt::format(R"({{"total_coins_won": 100, "game_results": [
            {{"game_mode_name": "main", "bonus_prizes": [{{"game_type": "freespins", "game_name": "free", "rounds": 2,
                                                          "multiplier": {}}}]}},
            {{"game_mode_name": "free", "coins_won": 60, "multiplier": 3, "scatter_coins_won": 5}},
            {{"game_mode_name": "free", "coins_won": 40, "scatter_coins_won": 0}}]}})",
                                 multiplier));
        auto data = free.GetFreeSpinsCompletedData(0);
        EXPECT_EQ(data.totalCoins, 100);
        EXPECT_EQ(data.rounds, 2);
        EXPECT_EQ(data.multiplier, shown);
        EXPECT_EQ(data.coinAmount, coins);
        EXPECT_EQ(free.GetCurrentGameMode(0), "free");
        // Both look at the last game only: the earlier round's scatter coins and multiplier of 3
        // no longer count.
        EXPECT_FALSE(free.MaybeScatterWon(0));
        EXPECT_FALSE(free.MaybeGetMultiplier(0));
    }

    Results wheel(R"({"game_results": [
        {"game_mode_name": "main", "bonus_prizes": [{"game_type": "wheel", "game_name": "wheel", "rounds": 1}]},
        {"type": "wheel", "game_mode_name": "wheel", "coins_won": 90, "final_multiplier": 2,
         "bonus_prizes": [{"game_type": "freespins", "rounds": 8}, {"game_type": "freespins", "rounds": 2}]}]})");
    auto data = wheel.GetWheelCompletedData(0);
    EXPECT_EQ(data.totalWin, 90);
    EXPECT_EQ(data.multiplier, 2);
    // The win already includes the multiplier, so 90 / 2 = 45; the rounds of both free spin prizes
    // add up to 8 + 2 = 10.
    EXPECT_EQ(data.coinAmount, 45);
    EXPECT_EQ(data.freeSpinRoundsWon, 10);
    EXPECT_EQ(data.spinsCount, 1);
}
