/*
 * Checks how definitions are read, merged and completed, and whether spin results can be played
 * through. Read wraps the modes of a test in a minimal document, and the reader fills each mode
 * from "main" and then from the shared settings. CompleteReelLists is a separate step that
 * stretches short per-reel lists and derives per-cell times. The last test damages valid texts at
 * random and sends what still parses through the same calls, accepting JsonError as the only
 * exception.
 */
#include "engine/core/definition/BonusGameDefinitions.h"
#include "engine/core/definition/DefinitionReader.h"
#include "engine/core/result/SpinResult.h"
#include "runtime/core/Random.h"
#include "tests/Fixture.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client::SDF;

namespace {

using Ints = std::vector<int>;

// Doubled braces are fmt's escape for single ones; only the last placeholder takes `modes`. Each
// settings text becomes its own document, and their order matters because later ones win over
// earlier ones.
std::shared_ptr<Root> Read(std::string_view modes, std::vector<std::string_view> settings = {}) {
    std::vector<Json> shared;
    for (auto text : settings)
        shared.push_back(Json::Parse(text));
    return ReadDefinition(Json::Parse(fmt::format(R"({{"global_definitions": {{"game_name": "Test"}},
                                                       "adressables_remote_paths": {{"x": 1}}, "game_modes": {}}})",
                                                  modes)),
                          shared);
}

}

TEST(SlotDefinition, ModesTakeWhatTheyLackFromMainAndThenFromTheLastSettings) {
    // "main" stands last: that makes no difference.
    auto root = Read(R"({
        "freespins": { "type": "slot", "popup": true, "game_definition": {
            "reel_endbounce_info": { "bounce_duration_below": 100 }, "reel_stop_times": [9], "slot_type": null } },
        "wheel": { "type": "wheel", "game_definition": { "spin_speed": 7 } },
        "match": { "type": "match", "game_definition": { "multiplier_combine_mode": "Add" } },
        "main": { "type": "slot", "game_definition": {
            "reel_spin_speeds": [300], "reel_endbounce_info": { "bounce_cycles": 2 }, "reel_stop_times": [1, 2, 3],
            "slot_type": "ways", "music_loop": true, "paytable": { "symbol_list": { "A": { "value": [{}] } } } } } })",
                     {R"({ "number_of_reels": 5, "reel_start_times": [1] })",
                      R"({ "number_of_reels": 3, "reel_spin_speeds": [500] })"});
    // Iteration follows the order in the file, so "main" comes out last although the other modes
    // are filled from it.
    std::string names;
    for (auto& [name, mode] : root->game_modes)
        names += name + " ";
    EXPECT_EQ(names, "freespins wheel match main ");
    EXPECT_TRUE(root->game_modes.at("freespins").popup);

    auto main = root->Definition<SlotGameDefinition>("main");
    auto free = root->Definition<SlotGameDefinition>("freespins");
    // Each value has a different source: the 3 reels come from the last settings file, which beats
    // the 5 of the first; speed 300 comes from "main", which beats the 500 in the settings; start
    // time 1 comes from the first settings file, as nothing later names it.
    for (auto& definition : {main, free}) {
        ASSERT_TRUE(definition);
        EXPECT_EQ(definition->number_of_reels, 3);
        EXPECT_EQ(definition->reel_spin_speeds, Ints{300});
        EXPECT_EQ(definition->reel_start_times, Ints{1});
        EXPECT_EQ(definition->reel_endbounce_info->bounce_cycles, 2u);
    }
    // Objects are merged member by member: "freespins" keeps its own duration of 100 and still
    // receives bounce_cycles 2 from "main".
    EXPECT_EQ(free->reel_endbounce_info->bounce_duration_below, 100);
    EXPECT_EQ(free->reel_stop_times, Ints{9}) << "lists are not mixed";
    // An explicit null blocks inheritance: "ways" from "main" is not taken over and the field
    // keeps its default.
    EXPECT_EQ(free->slot_type, SlotType::PAYLINES) << "null says that there is nothing";
    // The value entry was an empty object, so the weight of 1 is the default for an entry that
    // names none.
    EXPECT_EQ(main->paytable.symbol_list.at("A")->value_table.at(0).weight, 1);
    // This compares pointers, not contents: the inherited symbol has to be a separate object in
    // each mode, or a change made for one mode would show in the other.
    EXPECT_NE(main->paytable.symbol_list.at("A"), free->paytable.symbol_list.at("A")) << "each mode dims its own";

    EXPECT_EQ(root->Definition<WheelGameDefinition>("wheel")->spin_speed, 7);
    // Inheritance crosses game types: the wheel gets music_loop from the slot mode "main".
    EXPECT_EQ(root->Definition<WheelGameDefinition>("wheel")->music_loop, true);
    EXPECT_EQ(root->Definition<MatchPickemGameDefinition>("match")->multiplier_combine_mode, MultiplierMode::Add);
    // Asking for a mode as the wrong type gives an empty result, just as an unknown mode name
    // does, so callers must test the pointer.
    EXPECT_FALSE(root->Definition<SlotGameDefinition>("wheel"));
    EXPECT_FALSE(root->Definition<SlotGameDefinition>("nowhere"));
}

TEST(SlotDefinition, RefusesWhatNoMachineCanBeBuiltFrom) {
    // The cases cover an absent "main", an absent game_definition or type, types that are
    // undefined, unknown or not a string, an unaccepted reel option and an absurd reel count. In
    // the last one "main" is fine, yet a single incomplete side mode is enough to refuse the whole
    // document.
    for (std::string_view modes :
         {R"({})", R"({"free": {"type": "slot", "game_definition": {}}})", R"({"main": {"type": "slot"}})",
          R"({"main": {"game_definition": {}}})", R"({"main": {"type": "undefined", "game_definition": {}}})",
          R"({"main": {"type": "roulette", "game_definition": {}}})", R"({"main": {"type": 9, "game_definition": {}}})",
          R"({"main": {"type": "slot", "game_definition": {"individual_reels": "enabled"}}})",
          R"({"main": {"type": "slot", "game_definition": {"number_of_reels": 2000000000}}})",
          R"({"main": {"type": "slot", "game_definition": {}}, "free": {"type": "slot"}})"})
        EXPECT_THROW(Read(modes), JsonError) << modes;
}

TEST(SlotDefinition, EveryReelAndCellGetsItsTimes) {
    SlotGameDefinition definition;
    definition.number_of_reels = 3;
    definition.reel_symbol_heights = {3};
    definition.reel_start_times = {0, 100, 200};
    definition.reel_stop_times = {500, 800, 1100};
    definition.reel_slam_speeds = {1, 2, 3, 4};
    // The single height is repeated for all three reels and the absent anchors are filled with
    // zeros, while the four slam speeds stay uncut. Without individual reels no cell options are
    // created.
    CompleteReelLists(definition);
    EXPECT_EQ(definition.reel_symbol_heights, (Ints{3, 3, 3}));
    EXPECT_EQ(definition.reel_slam_speeds, (Ints{1, 2, 3, 4}));
    EXPECT_EQ(definition.reel_anchors, (std::vector<char>{0, 0, 0}));
    EXPECT_FALSE(definition.individual_reel_options);

    definition.individual_reels = IndividualReelsType::CONDITIONAL;
    definition.individual_reel_options =
        IndividualReelsOptions{.reel_spin_speeds = {7}, .reel_force_stop_times = {250}};
    CompleteReelLists(definition);
    auto& cells = *definition.individual_reel_options;
    // Three reels of three rows make nine cells. A reel's cells share the gap to the next reel's
    // start: 100 / 3 = 33 in whole numbers, giving 0, 33, 66 and then 100, 133, 166. The last reel
    // has no successor and reuses the gap before it, giving 200, 233, 266.
    EXPECT_EQ(cells.reel_start_times, (Ints{0, 33, 66, 100, 133, 166, 200, 233, 266}));
    // Stop times run up to the reel's own stop. The first reel counts from 0 with steps of 500 / 3
    // = 166, so rounding leaves its last cell at 498 rather than 500. The second goes from 500 to
    // 800 in steps of 100 and ends exactly on 800.
    EXPECT_EQ(cells.reel_stop_times, (Ints{166, 332, 498, 600, 700, 800, 900, 1000, 1100}));
    // A single given value is repeated for all nine cells.
    EXPECT_EQ(cells.reel_force_stop_times, Ints(9, 250));
    EXPECT_EQ(cells.reel_spin_speeds, Ints(9, 7));
    EXPECT_EQ(cells.reel_slam_speeds.size(), 9u);

    // A reel without rows has no cells; more times than reels are no reason to fail.
    definition.reel_symbol_heights = {2, 0, 1};
    // Now there are 2 + 0 + 1 = 3 cells but only two times. The first reel's two cells split the
    // gap from 10 to 20 into 10 and 15; the middle reel adds nothing; the third lies beyond the
    // end of the list and comes out at 10.
    definition.individual_reel_options = IndividualReelsOptions{.reel_start_times = {10, 20}};
    CompleteReelLists(definition);
    EXPECT_EQ(definition.individual_reel_options->reel_start_times, (Ints{10, 15, 10}));
}

TEST(SlotDefinition, SymbolValuesComeAsOftenAsTheirWeightsSay) {
    SymbolData symbol;
    // With no values at all the draw returns nothing instead of failing, so callers must check
    // before they dereference.
    EXPECT_FALSE(symbol.GetRandomValue());
    // Either weight can rule a value out: "never" has weight 5, but its client_weight of 0 takes
    // precedence. With nothing left to draw, the result is empty again.
    symbol.value_table = {{.weight = 0, .name = "none"}, {.weight = 5, .client_weight = 0, .name = "never"}};
    EXPECT_FALSE(symbol.GetRandomValue());
    symbol.value_table.push_back({.weight = 1, .name = "rare"});
    symbol.value_table.push_back({.weight = 3, .name = "often"});
    std::map<std::string, int> counts;
    constexpr int draws = 4000;
    for (int i = 0; i < draws; ++i)
        ++counts[symbol.GetRandomValue()->name];
    // Two names in 4000 draws mean that neither zero-weight entry was ever picked.
    EXPECT_EQ(counts.size(), 2u);
    // The expected share is 3 / (1 + 3) = 0.75. The standard deviation over 4000 draws is about
    // 0.007, so a margin of 0.05 leaves no practical room for a chance failure.
    EXPECT_NEAR(double(counts["often"]) / draws, 0.75, 0.05);
}

// Broken files are refused or read, and what was read can be played to its end.
TEST(SlotData, SurvivesMutatedFiles) {
    const std::string definition = R"({"global_definitions": {"game_name": "T", "settings_files": [{"filename": "s"}],
        "jackpot_list": {"mini": {"win_bonus_percentage": 2.5}}}, "game_modes": {"main": {"type": "slot",
        "game_definition": {"number_of_reels": 3, "reel_symbol_heights": [3, 4, 3], "individual_reels": "Enabled",
        "reel_anchors": ["T", "B", "C"], "reel_stop_times": [500, 800], "bet_options": [10, 20], "paytable":
        {"symbol_list": {"A": {"path": "a", "value": [{"weight": 1}]}}}}}, "pick": {"type": "pickem", "game_definition":
        {"prize_pool": [{"bonus_prize": {"game_type": "picks", "rounds": 2}}]}}}})";
    // The result nests on purpose: a choice leads to a further bonus, and a sub-game holds choices
    // with sub-games of their own. The coin total is the largest int64_t, so the limit itself is
    // read as well.
    const std::string spin = R"({"game_results": [{"type": "slot", "coins_won": 5, "respins_awarded": 2, "bonus_prizes":
        [{"game_type": "freespins", "game_name": "free", "rounds": 2, "is_infinity_free_spins": true},
         {"game_type": "choices", "choices": [{"bonus_prize": {"game_type": "wheel", "game_name": "w", "rounds": 1}}]}],
        "win_results": [{"coins_won": 5, "winning_paylines": [1]}]}, {"is_end_infinity_free_spins": true}],
        "sub_games": [{"game_mode": "freespin_a", "is_infinity_free_spins": true, "choices": [{"sub_games":
        [{"game_mode": "w"}]}]}], "total_coins_won": 9223372036854775807, "nextGameResultIndex": 0,
        "game_state": {"locked_bet": 10, "main_stuck_symbols": ["..A"], "flags": {"x": 1}}})";
    // Replacement values mix JSON types with numeric extremes. Such a text often stays valid JSON
    // and gets past the parser to the code that interprets it.
    constexpr std::string_view pieces[] = {"null", "-1",    "2147483647", "[]", "{}",
                                           "\"\"", "1e300", "true",       "99", "\"wheel\""};

    // A fixed seed repeats the same damage on each run, so a failure can be reproduced.
    Random random(7);
    auto mutate = [&](std::string text) {
        for (auto changes = random.Whole(1, 3); changes > 0; --changes) {
            auto place = std::size_t(random.Whole(0, int64_t(text.size()) - 1));
            // Three of the ten outcomes damage the raw text; the other seven swap a value, which
            // is likelier to leave the syntax intact.
            switch (random.Whole(0, 9)) {
            case 0:
                text.erase(place, std::size_t(random.Whole(1, 40)));
                break;
            case 1:
                text[place] = char(random.Whole(0, 255));
                break;
            case 2: // a part comes twice
                // The copy starts at or before the place where it is inserted and is at most 60
                // characters long, so keys and brackets may turn up twice.
                text.insert(place, text.substr(std::size_t(random.Whole(0, int64_t(place))), 60));
                break;
            default: // a value becomes another
                // The search finds the next ": " and skips objects and arrays, so `"rounds": 2}`
                // may become `"rounds": []}`. If the text ends right after ": ", text[value + 2]
                // is the terminating zero, which strchr also finds, so nothing is replaced.
                // Without a closing delimiter the replacement runs to the end of the text.
                if (auto value = text.find(": ", place); value != text.npos && !std::strchr("[{", text[value + 2]))
                    text.replace(value + 2, text.find_first_of(",}]", value) - value - 2,
                                 pieces[std::size_t(random.Whole(0, std::size(pieces) - 1))]);
            }
            // Erasing can remove everything, and the next change needs at least one character to
            // pick a place from.
            if (text.empty()) text = " ";
        }
        return text;
    };

    int definitions = 0, spins = 0;
    constexpr int rounds = 5000, mostGames = 50;
    for (int round = 0; round < rounds; ++round) {
        try {
            auto root = ReadDefinition(JsonDocument(mutate(definition)));
            ++definitions;
            // Damage can give "main" another type, such as "wheel", and the lookup as a slot is
            // then empty.
            if (auto main = root->Definition<SlotGameDefinition>("main")) CompleteReelLists(*main);
        } catch (const JsonError&) {
        }
        try {
            auto result = SpinResult::Read(mutate(spin));
            ++spins;
            // A damaged result need not ever report completion, so the number of games played is
            // capped.
            for (int game = 0; game < mostGames && !result->CompletedAllGames(); ++game) {
                // `next` is a copy, so its choices remain usable after pop_front has removed the
                // sub-game below.
                auto next = result->GetNextGameData();
                // The range from -1 to 1 includes choices that may not exist; they have to be
                // tolerated at any point of the game.
                result->ApplyBonusChoice(int(random.Whole(-1, 1)));
                if (result->HasNextGameResult()) {
                    result->ProcessGameResult();
                    result->MergeAndUpdateBonusTracker();
                } else {
                    // pop_front needs an element. The loop relies on a sub-game being queued
                    // whenever the games are not completed and no result is next.
                    result->sub_games.pop_front();
                    if (!next.choices.empty()) result->ApplySubGameChoice(next.choices[0]);
                }
                // One game may finish more than one bonus, so they are cleared until none is
                // reported.
                while (result->ProcessedBonus())
                    result->ClearLastBonus();
            }
            if (result->game_state) result->game_state->Write();
        } catch (const JsonError&) {
        }
    }
    // More than 5000 / 20 = 250 texts of each kind must get through; otherwise the test would
    // exercise little but refusals.
    EXPECT_GT(definitions, rounds / 20);
    EXPECT_GT(spins, rounds / 20);
}
