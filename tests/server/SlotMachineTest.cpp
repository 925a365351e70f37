#include "server/slots/SlotMachine.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

using namespace Server;

namespace {

Json MoonVault() {
    std::ostringstream text;
    text << std::ifstream("server/data/machines/MoonVault.json").rdbuf();
    return Json::Parse(text.str());
}

// Reels that show one symbol only, so that every spin ends the same way. Two lines: the middle row, and a V.
Json Fixed(const std::string& symbols) {
    std::string strips;
    for (char symbol : symbols)
        strips += fmt::format(R"({}"{}")", strips.empty() ? "" : ",", std::string(5, symbol));
    return Json::Parse(fmt::format(R"({{"game_modes": {{
        "main": {{"type": "slot", "game_definition": {{
            "math_reelstrips": [{0}], "reel_symbol_heights": [3, 3, 3, 3, 3],
            "reel_stop_times": [100, 200, 300, 400, 500],
            "anticipation_effects": [{{"symbol": "F", "extra_durations": [0, 0, 50, 50, 50]}}],
            "paylines": [
                [{{"offset": 2}}, {{"offset": 2}}, {{"offset": 2}}, {{"offset": 2}}, {{"offset": 2}}],
                [{{"offset": 1}}, {{"offset": 2}}, {{"offset": 3}}, {{"offset": 2}}, {{"offset": 1}}]],
            "paytable": {{
                "symbol_list": {{"A": {{}}, "B": {{}}, "F": {{}}, "W": {{"substitutes_for": "AB"}}}},
                "prize_list": [
                    {{"win_type": "line", "symbol": "A", "number": 3, "pays": 10}},
                    {{"win_type": "line", "symbol": "A", "number": 5, "pays": 100}},
                    {{"win_type": "line", "symbol": "B", "number": 3, "pays": 4}},
                    {{"win_type": "line", "symbol": "W", "number": 3, "pays": 50}},
                    {{"win_type": "scatter", "symbol": "F", "number": 5, "pays": 1}},
                    {{"win_type": "scatter", "symbol": "F", "number": 6, "pays": 2,
                      "bonus_prize": {{"game_type": "freespins", "game_name": "free", "rounds": 4}}}}]}}}}}},
        "free": {{"type": "slot", "game_definition": {{"math_reelstrips": ["AAAA", "AAAA", "AAAA", "BBBB", "BBBB"]}}}}
    }}}})",
                                   strips));
}

}

TEST(SlotMachine, PaysLinesFromTheLeft) {
    struct Case {
        std::string_view what, reels;
        int64_t coins; // for a bet of 20 on two lines
        std::string_view mask;
    };
    for (auto& [what, reels, coins, mask] :
         {Case{"three, and a fourth that has no prize of its own", "AAABB", 200, "***.."},
          Case{"five", "AAAAA", 2000, "*****"}, Case{"two are not enough", "AABBA", 0, ""},
          Case{"not from the right", "BAAAA", 0, ""}, Case{"a wild stands for others", "AWAAW", 2000, "*****"},
          Case{"and leaves the first place to them", "WBBAA", 80, "***.."},
          Case{"wilds that pay more than what they stand for", "WWWBA", 1000, "***.."},
          Case{"but not for scatters", "AWFAA", 0, ""}, Case{"whose prizes are not for lines", "FFFFF", 0, ""}}) {
        const SlotMachine machine{Fixed(std::string(reels))};
        Dice dice;
        const SlotRound round = machine.Play(20, dice);
        EXPECT_EQ(CoinsOf(round), coins) << what;
        const Json result = machine.Result(round, 20);
        JsonView game = result["game_results"][std::size_t(0)];
        EXPECT_EQ(game["payline_winning_symbols"]["1"].Text(), mask) << what;
        EXPECT_EQ(game["winning_paylines"].Count(), coins ? 2u : 0u) << what;
        EXPECT_EQ(game["win_results"].Count(), coins ? 2u : 1u) << what << ": a loss is a win of nothing";
        EXPECT_EQ(result["total_coins_won"].Integer(), coins) << what;
    }
}

TEST(SlotMachine, FreeSpinsFollowInTheSameRound) {
    const SlotMachine machine{Fixed("FFAAA")}; // six scatters
    Dice dice;
    const SlotRound round = machine.Play(20, dice);
    ASSERT_EQ(round.size(), 5u);
    EXPECT_EQ(CoinsOf(round), 40 + 4 * 200);
    const Json result = machine.Result(round, 20);
    JsonView games = result["game_results"], first = games[0], wins = first["win_results"];
    EXPECT_EQ(first["bonus_prizes"].Write(), R"([{"game_type":"freespins","game_name":"free","rounds":4}])");
    EXPECT_EQ(wins[1]["winning_scatter_groups"].Write(), R"([["SSS","SSS","...","...","..."]])");
    EXPECT_TRUE(wins[std::size_t(0)]["is_bonus_prize"].Bool());
    EXPECT_EQ(wins[std::size_t(0)]["coins_won"].Integer(), 0) << "an award, not a win";
    EXPECT_TRUE(games[1]["is_free_spin"].Bool());
    EXPECT_EQ(games[4]["game_mode_name"].Text(), "free");
}

TEST(SlotMachine, WhatIsForcedComesTrue) {
    const SlotMachine machine{MoonVault()};
    struct Case {
        std::string_view kind;
        int64_t least = 1, most = INT64_MAX;
    };
    Dice dice(7);
    for (auto& [kind, least, most] :
         {Case{"lose"}, Case{"win", 1, 5000}, Case{"win", 5000, 10000}, Case{"win", 10000, 25000},
          Case{"win", 25000, 50000}, Case{"win", 50000}, Case{"free_spins"}, Case{"retrigger"}, Case{"anticipation"}}) {
        const SlotRound round = machine.PlayKind(kind, 1000, dice, least, most);
        const int64_t coins = CoinsOf(round);
        SCOPED_TRACE(fmt::format("{} of {} or more: {} games, {} coins", kind, least, round.size(), coins));
        if (kind == "lose") EXPECT_EQ(coins, 0);
        if (kind == "win") EXPECT_TRUE(coins >= least && coins < most);
        std::size_t games = 1;
        for (auto& game : round)
            games += std::size_t(game.freeSpins);
        EXPECT_EQ(round.size(), games);
        EXPECT_EQ(round.size() > 1, kind == "free_spins" || kind == "retrigger");
        if (kind == "retrigger") EXPECT_GT(round.size(), std::size_t(round[0].freeSpins) + 1);

        const Json result = machine.Result(round, 1000);
        JsonView first = result["game_results"][std::size_t(0)];
        if (kind == "anticipation") EXPECT_NE(first["anticipation_reels"].Text().find('F'), std::string_view::npos);
        for (std::size_t reel = 0; reel < 5; ++reel)
            EXPECT_EQ(first["reel_symbols"][reel].Text(), round[0].reels[reel]);
    }
    EXPECT_THROW(machine.PlayKind("jackpot", 1000, dice), std::runtime_error);
}

// A broken definition is told when the server starts, not by a crash in a player's spin.
TEST(SlotMachine, RefusesWhatCannotBePlayed) {
    for (auto& [path, text] : std::vector<std::pair<std::string, std::string>>{
             {"paylines", "[]"},
             {"paylines", R"([[{"offset": 4}]])"},
             {"paylines", R"([[{"offset": 0}]])"},
             {"math_reelstrips", R"(["AB", "AAAAA", "AAAAA", "AAAAA", "AAAAA"])"},
             {"reel_symbol_heights", "[3]"}}) {
        Json definition = Fixed("AAAAA");
        Json main(definition["game_modes"]["main"]["game_definition"]);
        main.Set(path, Json::Parse(text));
        Json mode = Json::Object(), modes = Json::Object();
        mode.Set("type", Json::Of("slot"));
        mode.Set("game_definition", main);
        modes.Set("main", mode);
        definition.Set("game_modes", modes);
        EXPECT_THROW(SlotMachine{definition}, std::runtime_error) << path << " " << text;
    }
}
