// What the client's slot engine is told of a round. Members bear the names of their keys; places count from 1.
#pragma once

#include "runtime/data/JsonFields.h"
#include "runtime/data/OrderedMap.h"

#include <optional>
#include <string>
#include <vector>

namespace Server::Slots {

using namespace Runtime;

using Grid = std::vector<std::string>; // a text a reel, top to bottom; in marks, "." where there is none

struct BonusPrize {
    struct Choice;

    std::string game_type, game_name;
    int rounds = 0;
    std::optional<int> multiplier;
    bool is_infinity_free_spins = false;
    std::vector<Choice> choices;
};
struct BonusPrize::Choice {
    BonusPrize bonus_prize;
};

struct WinResult {
    int64_t starting_coins = 0, coins_won = 0, scatter_coins_won = 0, bonus_coins_won = 0;
    bool is_scatter = false, is_bonus_prize = false, is_five_kind_won = false, is_six_kind_won = false;
    Grid winning_symbols;
    std::vector<int> winning_paylines;
    std::vector<Grid> winning_scatter_groups, winning_reels_filled_groups, winning_grid_pattern_groups;
    std::vector<int64_t> winning_grid_pattern_groups_prizes;
    std::vector<std::string> grid_win_animation_names;
    std::optional<Json> bigwin_animation;
};

struct SymbolReplacement {
    int x = 0, y = 0;
    std::string symbol;
    bool tag = false;
};
struct Expansion {
    int reel = 0, triggering_position = 0;
    bool fill_with_symbols = true;
    std::string added_symbol, animation;
    std::vector<SymbolReplacement> symbol_replacements;
};
struct WildGroup { // of an explosion, or of random wilds
    int x = 0, y = 0;
    std::string animation;
    std::vector<int> bounding_region;
    std::vector<SymbolReplacement> symbol_replacements;
};
struct PostSpinChanges {
    Grid changed_symbols, tagged_symbols;
};
struct RoamingSymbol {
    int old_x = 0, old_y = 0, new_x = 0, new_y = 0;
};
struct SymbolAnimation {
    int reel_index = 0, offset = 0, x_scale = 1, y_scale = 1;
};
struct EnabledFlag {
    std::string flag_name;
    int rounds = 0;
};
struct JackpotEvent {
    std::string jackpot_id, event_name;
    int64_t jackpot_value = 0, countup_time = 0;
    bool won_jackpot = false;
    int64_t won_amount = 0;
};
struct CollectionEvent {
    std::string event_name;
    int collection_val1 = 0, collection_val2 = 0;
    bool won_collection = false;
    Grid collected_symbols;
    std::optional<OrderedMap<int64_t, int>> collected_by_bet = {};
};
struct PickemPrize {
    bool winning_prize = true;
    int prize_index = 0;
};

// One spin, respin, wheel or pick'em.
struct GameResult {
    std::string type, game_mode_name;
    int64_t coins_won = 0, scatter_coins_won = 0, bonus_coins_won = 0;
    std::vector<BonusPrize> bonus_prizes;
    bool is_free_spin = false, is_end_infinity_free_spins = false;
    std::optional<int> multiplier, reelstrip_set;

    Grid reel_symbols, final_reel_symbols; // each reel begins with the symbol above its window
    std::vector<int64_t> reel_stop_times;
    std::string anticipation_reels;
    bool individual_reels = false;
    std::vector<std::vector<std::string>> prize_values;

    std::vector<WinResult> win_results;
    Grid winning_symbols;
    std::vector<int> winning_paylines;
    OrderedMap<int, std::string> payline_winning_symbols;
    OrderedMap<int, int64_t> payline_win_amounts;
    std::vector<SymbolAnimation> symbol_animations;
    std::vector<JackpotEvent> jackpot_events;
    std::vector<CollectionEvent> collection_events;

    std::optional<Json> pre_spin_changes, highlight_options, bigwin_animation;
    std::optional<PostSpinChanges> post_spin_changes;
    std::vector<Expansion> expansions;
    std::vector<WildGroup> explosions, randoms;
    std::vector<Json> animations;

    std::optional<Grid> newly_stuck_symbols; // without it the client lets go of all that is stuck
    Grid delayed_stuck_symbols, transferred_symbols;
    bool remove_stuck_symbols = false;
    std::vector<RoamingSymbol> roaming_symbols;
    std::vector<EnabledFlag> flags_enabled;
    std::vector<std::string> flags_disabled;
    std::optional<int> respin_index, respin_count, respins_awarded;
    bool respins_early_end = false;

    std::optional<int> total_picks, initial_picks;
    std::optional<int64_t> final_multiplier;
    std::vector<int> prizes;
    std::vector<PickemPrize> prizes_pickem;
    std::vector<int64_t> coin_prizes, sets_coin_prizes;

    std::vector<std::string> kinds; // what happened in it; the client is not told
};

// What the client has to ask for, with a bet of 0.
struct SubGame {
    struct Choice;

    std::string game_mode;
    std::optional<int> prize_count;
    Grid transferred_symbols;
    bool is_infinity_free_spins = false;
    std::vector<Choice> choices;
};
struct SubGame::Choice {
    std::vector<SubGame> sub_games;
};

struct GameState {
    std::optional<int64_t> locked_bet;
    Grid main_stuck_symbols;
    OrderedMap<std::string, int> flags;
};

// One answer of the server.
struct SpinResult {
    GameState game_state;
    std::vector<GameResult> game_results;
    std::vector<SubGame> sub_games;
    int64_t total_coins_won = 0, line_bet = 0, total_bet = 0;
};

// What a player who sits down is told.
struct UpdatePacket {
    GameState game_state;
    std::vector<JackpotEvent> jackpot_events;
    std::vector<CollectionEvent> collection_events;
};

// All that a paid spin leads to. It is played at once, though the client may have to ask for it piece by piece.
struct Round {
    SpinResult first;
    std::vector<SpinResult> later; // one after the other, or one for each option of a choice
    bool isChoice = false;

    int64_t Coins(std::size_t option = 0) const;
    std::vector<const GameResult*> Games() const; // of all options
};

// What a machine remembers of a player from round to round.
struct MachineState {
    GameState told;
    OrderedMap<std::string, int64_t> pots;                    // by jackpot
    OrderedMap<std::string, OrderedMap<int64_t, int>> meters; // by jackpot and bet
};

}
