/*
 * Tests the slot machine on small definitions whose spins can be worked out by hand. Fixed builds
 * a definition in which each reel carries a single symbol unless a test brings its own strips, so
 * the dice do not matter, and PlayOnce plays one round of it. Coins, masks, reel times and free
 * spins are then compared with numbers that follow from that definition. Two tests go another way:
 * one plays the machines read from files for thousands of rounds, one expects faulty definitions
 * to be refused on construction.
 */
#include "server/slots/SlotMachine.h"

#include "tests/server/MachineFiles.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace Server::Slots;

namespace {

// Reels that show one symbol only, so that every spin ends the same way. Two lines: the middle row, and a V.
Json Fixed(std::string_view symbols, std::string_view changes = "{}") {
    // The changes are read first and the defaults merged in behind them, so a test's own key wins,
    // inside nested objects too: a test that gives only a prize_list still gets the symbol_list
    // from below.
    Json main = Json::Parse(changes), strips = Json::Array();
    for (char symbol : symbols)
        strips.Add(Json::Of(std::string(5, symbol)));
    if (!main["math_reelstrips"].Exists()) main.Set("math_reelstrips", std::move(strips));
    main.MergeMissing(Json::Parse(R"({
        "reel_symbol_heights": [3, 3, 3, 3, 3], "reel_stop_times": [100, 200, 300, 400, 500],
        "anticipation_effects": [{"symbol": "F", "threshold": 2, "extra_durations": [50]}],
        "paylines": [
            [{"reel_index": 1, "offset": 2}, {"reel_index": 2, "offset": 2}, {"reel_index": 3, "offset": 2},
             {"reel_index": 4, "offset": 2}, {"reel_index": 5, "offset": 2}],
            [{"reel_index": 1, "offset": 1}, {"reel_index": 2, "offset": 2}, {"reel_index": 3, "offset": 3},
             {"reel_index": 4, "offset": 2}, {"reel_index": 5, "offset": 1}]],
        "paytable": {
            "symbol_list": {"A": {}, "B": {}, "C": {}, "F": {}, "M": {}, "W": {"substitutes_for": "AB"}},
            "prize_list": [
                {"win_type": "line", "symbol": "A", "number": 3, "pays": 10},
                {"win_type": "line", "symbol": "A", "number": 5, "pays": 100},
                {"win_type": "line", "symbol": "B", "number": 3, "pays": 4},
                {"win_type": "line", "symbol": "W", "number": 3, "pays": 50},
                {"win_type": "ways", "symbol": "A", "number": 3, "pays": 1},
                {"win_type": "ways", "symbol": "A", "number": 4, "pays": 2},
                {"win_type": "reels_filled", "symbol": "C", "number": 1, "pays": 1},
                {"win_type": "reels_filled", "symbol": "C", "number": 3, "pays": 5},
                {"win_type": "pattern", "symbol": "C", "number": 3, "pays": 7, "pattern": ["G..", ".G.", "..G"]},
                {"win_type": "scatter", "symbol": "F", "number": 6, "pays": 2,
                 "bonus_prize": {"game_type": "freespins", "game_name": "freespins", "rounds": 4}}]}})"));
    // The free spins get strips that show AAABB and a multiplier of 3. Doubled braces are how fmt
    // writes a single one; those in the inserted text stay as they are.
    return Json::Parse(fmt::format(R"({{"game_modes": {{
        "main": {{"type": "slot", "game_definition": {}}},
        "freespins": {{"type": "slot", "game_definition": {{
            "math": {{"multiplier": 3}}, "math_reelstrips": ["AAAA", "AAAA", "AAAA", "BBBB", "BBBB"]}}}}}}}})",
                                   main.View().Write()));
}

// A bet of 20 on two lines is 10 a line. Dice and state are new in each call, so nothing carries
// over between rounds.
Round PlayOnce(const Json& definition) {
    Dice dice;
    MachineState state;
    return SlotMachine(definition).Play(20, dice, state);
}

}

TEST(SlotMachine, PaysWhatTheGridShows) {
    constexpr auto bothWays = R"({"pays_both_ways": true})", ways = R"({"slot_type": "ways"})";
    struct Case {
        std::string_view what, reels;
        int64_t coins;         // for a bet of 20 on two lines
        std::string_view mask; // of the first line
        std::string_view keys = "{}";
    };
    // Both lines cross the same reels and so win alike: AAABB pays 10 for each of the 10 coins on
    // a line, twice, which is 200. In BBWAA the wild completes both runs, so (4 + 10) * 10 * 2 =
    // 280. AWABA has 3 * 3 * 3 = 27 ways at 10 coins. Full reels and patterns pay on the whole
    // bet: 5 * 20 + 7 * 20. AWFAA would reach the six cells of the scatter prize if wilds counted
    // as F.
    for (
        auto& [what, reels, coins, mask, keys] : std::initializer_list<Case>{
            {"three", "AAABB", 200, "***.."},
            {"a fourth that has no prize of its own", "AAAAB", 200, "****."},
            {"five", "AAAAA", 2000, "*****"},
            {"two are not enough", "AABBA", 0, ""},
            {"not from the right", "BAAAA", 0, ""},
            {"a wild stands for others", "AWAAW", 2000, "*****"},
            {"and leaves the first place to them", "WBBAA", 80, "***.."},
            {"wilds that pay more than what they stand for", "WWWBA", 1000, "***.."},
            {"but not for scatters", "AWFAA", 0, ""},
            {"from the right", "BBAAA", 200, "..***", bothWays},
            {"from both ends over one wild", "BBWAA", 280, "*****", bothWays},
            {"five only once", "AAAAA", 2000, "*****", bothWays},
            {"27 ways", "AWABA", 270, "", ways},
            {"81 ways", "AAAWB", 1620, "", ways},
            {"ways begin on the left", "BAAAA", 0, "", ways},
            {"a full reel", "ABCAB", 20, ""},
            {"three full reels, with a diagonal across them", "ACCCB", 100 + 140, ""},
            {"mystery symbols pay as what they become", "AMMBA", 200, "***..",
             R"({"math": {"mystery": {"symbol": "M", "reveals": [{"symbol": "A", "weight": 1}, {"symbol": "B", "weight": 0}]}}})"},
            {"and so does an expanded reel", "AMABA", 200, "***..",
             R"({"math": {"expanding_wilds": {"symbol": "M", "wild": "W"}}})"}}) {
        const Round round = PlayOnce(Fixed(reels, keys));
        const Json game = ToJson(round.first.game_results.at(0));
        EXPECT_EQ(round.Coins(), coins) << what;
        EXPECT_EQ(game["payline_winning_symbols"]["1"].Text(), mask) << what;
        EXPECT_GE(game["win_results"].Count(), 1u) << what << ": a loss is a win of nothing";
    }
}

TEST(SlotMachine, FreeSpinsFollowInTheSameRound) {
    const Round round = PlayOnce(Fixed("FAFAB")); // six scatters
    // The scatters pay 2 * 20 = 40. Each of the 4 free spins shows AAABB, worth 200, times the
    // multiplier of 3, so the round brings 2440.
    EXPECT_EQ(round.Coins(), 40 + 4 * 3 * 200);
    auto& games = round.first.game_results;
    ASSERT_EQ(games.size(), 5u);
    EXPECT_EQ(games[0].anticipation_reels, "..F..") << "only where one may land";
    // Reel 1 already shows three F, past the threshold of 2, and of the reels after it only the
    // third has more. Its 50 extra delay the reels behind it as well.
    EXPECT_EQ(games[0].reel_stop_times, (std::vector<int64_t>{100, 200, 350, 450, 550}));
    auto& wins = games[0].win_results;
    EXPECT_TRUE(wins.at(0).is_bonus_prize && wins[0].coins_won == 0) << "an award, not a win";
    EXPECT_EQ(wins.at(1).winning_scatter_groups.at(0), (Grid{"SSS", "...", "SSS", "...", "..."}));
    EXPECT_TRUE(games[4].is_free_spin);
    EXPECT_EQ(games[4].multiplier, 3);
}

// Each free spin shows 15 scatters and can award 4 more spins for the one it used, so without a
// limit in the machine the round would never finish.
TEST(SlotMachine, FreeSpinsThatAlwaysComeAgainEnd) {
    Json definition = Json::Parse(
        R"({"game_modes": {"freespins": {"game_definition": {"math_reelstrips": ["FFFF", "FFFF", "FFFF", "FFFF", "FFFF"]}}}})");
    definition.MergeMissing(Fixed("FFFFF"));
    EXPECT_LT(PlayOnce(definition).Games().size(), 2000u);
}

// What a machine pays back shows only in many more rounds (./bench Payback); a slip in its prizes or reels, here too.
TEST(SlotMachine, EachPaysBackWhatItShould) {
    constexpr int Rounds = 4'000, Bet = 1000;
    for (const std::string& name : Tests::MachineNames()) {
        const SlotMachine machine(Tests::ReadMachine(name));
        Dice dice(1);
        MachineState player;
        int64_t coins = 0;
        for (int i = 0; i < Rounds; ++i)
            coins += machine.Play(Bet, dice, player).Coins();
        // Coins won in percent of coins bet: 3,800,000 from 4000 bets of 1000 is 95. The wide
        // margin, 75 to 115, allows for chance in so few rounds.
        EXPECT_NEAR(100.0 * double(coins) / Rounds / Bet, 95, 20) << name;
    }
}

// A broken definition is told by its key when it is read, not by a crash in a player's spin.
TEST(SlotMachine, RefusesWhatCannotBePlayed) {
    // Each pair holds a word that the refusal must contain and the change that provokes it. With
    // three rows an offset of 4 lies outside, reels count from 1, the strip AB is shorter than the
    // rows, and wheel is no game mode of Fixed.
    for (auto [key, changes] : std::initializer_list<std::pair<std::string_view, std::string_view>>{
             {"paylines", R"({"paylines": []})"},
             {"offset", R"({"paylines": [[{"reel_index": 1, "offset": 4}]]})"},
             {"reel_index", R"({"paylines": [[{"reel_index": 0, "offset": 1}]]})"},
             {"math_reelstrips", R"({"math_reelstrips": ["AB", "AAAAA", "AAAAA", "AAAAA", "AAAAA"]})"},
             {"math_reelstrips", R"({"math_reelstrips": ["AAAA?", "AAAAA", "AAAAA", "AAAAA", "AAAAA"]})"},
             {"math_reelstrips", R"({"reel_symbol_heights": [3]})"},
             {"wild", R"({"math": {"expanding_wilds": {"symbol": "W", "wild": "?"}}})"},
             {"weight", R"({"math": {"mystery": {"symbol": "M", "reveals": []}}})"},
             {"cells",
              R"({"math": {"big_symbols": {"one_in": 2, "symbols": "A", "sizes": [{"cells": 4, "weight": 1}]}}})"},
             {"reelstrip_set",
              R"({"math": {"spell": {"symbol": "M", "wild": "W", "number": 3, "rounds": 5, "reelstrip_set": 1}}})"},
             {"game_name", R"({"paytable": {"prize_list": [{"win_type": "line", "symbol": "A", "number": 3, "pays": 1},
                  {"win_type": "scatter", "symbol": "A", "number": 3, "bonus_prize": {"game_name": "wheel", "rounds": 1}}]}})"}}) {
        // Stays empty when nothing is thrown, so the search below finds no key and the test fails.
        std::string refusal;
        try {
            const SlotMachine machine(Fixed("AAAAA", changes));
        } catch (const std::runtime_error& error) {
            refusal = error.what();
        }
        EXPECT_NE(refusal.find(key), std::string::npos) << changes << ": " << refusal;
    }
}
