/*
 * Times the engine's readers on two large JSON texts, a machine's definition and a spin result,
 * and beside each the bare parse of the same text by Boost.JSON as a floor. The texts are built in
 * code on first use and then kept in function-local statics, so later passes read the same bytes.
 * The builders nest: Strip fills Strips, these go with symbols, prizes and lines into Mode, and
 * DefinitionText puts four modes into one document.
 */
#include "engine/core/definition/DefinitionReader.h"
#include "engine/core/result/SpinResult.h"

#include <benchmark/benchmark.h>
#include <boost/json.hpp>

namespace KVR::SlotEngine::Client::SDF {
namespace {

constexpr std::string_view Symbols = "ABCDEFGHIJKLMNOPQRST";

std::string Strip(std::size_t length) {
    std::string strip;
    // 7 and 20 share no factor, so 20 symbols in a row hold each letter once, though not in
    // alphabetical order: A, H, O, then 21 % 20 = 1 gives B.
    for (std::size_t i = 0; i < length; ++i)
        strip += Symbols[i * 7 % Symbols.size()];
    return strip;
}

Json Strips(std::size_t length) {
    auto strips = Json::Array();
    // Five strips, to agree with number_of_reels in Mode; all five are alike.
    for (int reel = 0; reel < 5; ++reel)
        strips.Add(Json::Of(Strip(length)));
    return strips;
}

// A mode with its own symbols, lines and strips, as machines have them.
Json Mode(int reelStripSets) {
    auto definition = Json::Parse(R"({"number_of_reels": 5, "reel_symbol_heights": [3, 3, 3, 3, 3], "paytable": {},
        "reel_spin_speeds": [22000, 22000, 22000, 22000, 22000], "reel_stop_times": [500, 800, 1100, 1400, 1700]})");
    auto symbols = Json::Object();
    // Doubled braces are fmt's way to write a single one, so only the lone {} in the path takes
    // the letter: "SymbolA" for A.
    for (char id : Symbols)
        symbols.Set(std::string(1, id),
                    Json::Parse(fmt::format(R"({{"path": "Symbol{}", "scale_style": "uniform_width", "multiplier": 1,
                        "landing_symbol_sound": true, "landing_symbol_priority": 3, "substitutes_for": "ABC",
                        "value": [{{"weight": 5, "coin_pay": 100}}, {{"weight": 1, "name": "MAJOR"}}]}})",
                                            id)));
    auto prizes = Json::Array();
    // The number runs from 1 to 5 and starts again, which makes 40 prizes of each, all for symbol
    // A.
    for (int i = 0; i < 200; ++i)
        prizes.Add(Json::Parse(fmt::format(R"({{"win_type": "line", "symbol": "A", "number": {}}})", i % 5 + 1)));
    auto paytable = Json::Object();
    paytable.Set("symbol_list", symbols);
    paytable.Set("prize_list", prizes);
    definition.Set("paytable", paytable);
    auto lines = Json::Array();
    for (int i = 0; i < 100; ++i) {
        auto line = Json::Array();
        for (int reel = 0; reel < 5; ++reel)
            line.Add(Json::Parse(fmt::format(R"({{"reel_index": {}, "offset": {}}})", reel, (i + reel) % 3)));
        lines.Add(line);
    }
    definition.Set("paylines", lines);
    auto sets = Json::Array();
    // The strips make up most of the text: a set has 5 * 250 + 5 * 100 = 1,750 symbols, so 115
    // sets in each of four modes come to 805,000 characters.
    for (int i = 0; i < reelStripSets; ++i) {
        auto set = Json::Parse(R"({"name": "set", "weight": 10})");
        set.Set("math_reelstrips", Strips(250));
        set.Set("display_reelstrips", Strips(100));
        sets.Add(set);
    }
    definition.Set("reelstrip_sets", sets);
    auto mode = Json::Parse(R"({"type": "slot"})");
    mode.Set("game_definition", definition);
    return mode;
}

const std::string& DefinitionText() {
    // Being static, the text outlives the call, and callers may keep the reference.
    static const std::string text = [] {
        auto modes = Json::Object();
        for (const char* name : {"main", "freespins", "freespins_super", "respins"})
            modes.Set(name, Mode(115));
        auto document = Json::Parse(R"({"global_definitions": {"game_name": "Bench", "settings_files": []}})");
        document.Set("game_modes", modes);
        return document.View().Write();
    }();
    return text;
}

constexpr std::string_view Settings = R"({"turbo_options": [1, 2], "bet_options": [1000, 2500, 5000],
    "win_celebration_options": {"show_paylines": true, "bigwin_animation_delay": 100},
    "reel_endbounce_info": {"bounce_cycles": 1, "bounce_distance_below": 0.5}})";

const std::string& SpinText() {
    static const std::string text = [] {
        // The amounts agree with each other: the two lines win 10,000 and 2,500, which is the
        // game's 12,500, and the second result starts from the first one's 10,000.
        auto game = Json::Parse(R"({"type": "slot", "game_mode_name": "freespins", "is_free_spin": true,
            "reel_symbols": ["ABCA", "BBCD", "CDCE", "AACB", "BDCA"],
            "final_reel_symbols": ["ABCA", "BBCD", "CDCE", "AACB", "BDCA"], "coins_won": 12500,
            "winning_symbols": ["..A", "B..", "C..", "...", "..."], "winning_paylines": [3, 17],
            "payline_winning_symbols": {"3": "ABC", "17": "BBC"}, "payline_win_amounts": {"3": 10000, "17": 2500},
            "win_results": [{"coins_won": 10000, "winning_symbols": ["..A", "B..", "C..", "...", "..."],
                             "winning_paylines": [3]},
                            {"coins_won": 2500, "starting_coins": 10000,
                             "winning_symbols": ["..A", "B..", "C..", "...", "..."], "winning_paylines": [17]}],
            "bonus_prizes": [], "anticipation_reels": "...XX", "multiplier": 2,
            "jackpot_events": [{"jackpot_id": "mini", "event_name": "JACKPOT_1_BALANCE", "jackpot_value": 123456}]})");
        auto games = Json::Array();
        // 100 games of 12,500 coins give the 1,250,000 of total_coins_won below, so a change to
        // this count has to change that number too.
        for (int i = 0; i < 100; ++i)
            games.Add(game);
        auto spin = Json::Parse(R"({"total_bet": 5000, "total_coins_won": 1250000, "sub_games": [],
                                    "game_state": {"flags": {}, "jackpots": {"mini": 123456}}})");
        spin.Set("game_results", games);
        return spin.View().Write();
    }();
    return text;
}

void JsonFloor(benchmark::State& state, const std::string& text) {
    for (auto _ : state)
        benchmark::DoNotOptimize(boost::json::parse(text));
    state.counters["bytes"] = double(text.size());
}

// A definition of 1 MB with four modes, read and completed with its settings.
void Definition(benchmark::State& state) {
    // The settings are parsed in each pass as well, while the floor parses the definition's text
    // alone.
    for (auto _ : state)
        benchmark::DoNotOptimize(ReadDefinition(JsonDocument(DefinitionText()), {Json::Parse(Settings)}));
}
BENCHMARK(Definition);
void DefinitionFloor(benchmark::State& state) {
    JsonFloor(state, DefinitionText());
}
BENCHMARK(DefinitionFloor);

// A spin of 100 games.
void SpinResult(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(SDF::SpinResult::Read(SpinText()));
}
BENCHMARK(SpinResult);
void SpinResultFloor(benchmark::State& state) {
    JsonFloor(state, SpinText());
}
BENCHMARK(SpinResultFloor);

}
}
