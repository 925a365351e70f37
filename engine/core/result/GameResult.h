// One evaluated game of a spin: a main spin, a free spin, a respin, a wheel or a pick'em game. The server decides all.
//
// Texts "a reel" hold one symbol id a character. In reel_symbols and its kin the first character is the symbol above
// the window; in the others there is one for each visible cell, and "." marks a cell that is not concerned. Positions
// count from 1 unless said otherwise.
#pragma once

#include "engine/core/definition/SlotGameDefinition.h"

namespace KVR::SlotEngine::Client::SDF {

struct SpinResult;

void LimitCoins(int64_t& coins); // of an amount that was read: to what can be added up

struct PickemPrize {
    bool winning_prize = false;
    int prize_index = 0; // in the mode's prize pool
};

struct CollectionEvent {
    std::string event_name;  // a TextLocationId, in any case
    int collection_val1 = 0; // collected
    int collection_val2 = 0; // needed
    bool won_collection = false;
    std::vector<std::string> collected_symbols;
    std::optional<OrderedMap<int64_t, int>> collected_by_bet; // where each bet has a meter of its own; others have 0
};

struct JackpotEvent {
    std::string jackpot_id;
    std::string event_name; // a TextLocationId, in any case
    int64_t jackpot_value = 0;
    bool won_jackpot = false;
    int64_t won_amount = 0;
    int64_t countup_time = 0; // milliseconds
};

// Cells that show one big symbol.
struct SymbolAnimation {
    int reel_index = 0;
    int offset = 0;
    int x_scale = 0;
    int y_scale = 0;
};

struct SymbolReplacement {
    int x = 0;
    int y = 0;
    std::string symbol;
    bool tag = false; // laid over the old one
};

struct Expansion {
    int reel = 0;
    std::optional<int> triggering_position; // among the reel's symbols, from 0
    bool fill_with_symbols = false;
    std::string added_symbol;
    std::string animation;
    std::string clip;
    std::vector<SymbolReplacement> symbol_replacements; // rows only
};

struct Explosion {
    std::string animation;
    std::string clip;
    int x = 0;
    int y = 0;
    std::vector<SymbolReplacement> symbol_replacements;
};

struct RandomWild {
    std::string animation;
    int x = 0; // 0: no cell of its own
    int y = 0;
    std::string mode;
    std::vector<int> bounding_region; // first reel, first row, last reel, last row; empty or these four
    std::vector<SymbolReplacement> symbol_replacements;

    void AfterRead();
};

struct PostSpinChanges {
    std::vector<std::string> changed_symbols;
    std::vector<std::string> tagged_symbols; // "T": the change is laid over the old symbol
};

// A stuck symbol that moves. To 0, 0: it leaves the grid.
struct RoamingSymbol {
    int old_x = 0, old_y = 0;
    int new_x = 0, new_y = 0;
    std::string symbol;
    int value = 0;
};

struct WinResult {
    std::vector<std::string> reel_symbols;
    std::vector<std::shared_ptr<WinResult>> win_results;
    bool is_scatter = false;
    bool is_bonus_prize = false;
    bool fast_win_display = false;
    bool is_five_kind_won = false;
    bool is_six_kind_won = false;
    int64_t starting_coins = 0; // on the win meter before this win
    int64_t coins_won = 0;
    int64_t scatter_coins_won = 0;
    int64_t bonus_coins_won = 0;
    int64_t grid_coins_won = 0;
    std::vector<std::string> winning_symbols;
    // Groups of cells, a text a reel.
    std::vector<std::vector<std::string>> winning_scatter_groups;
    std::vector<std::vector<std::string>> winning_grid_pattern_groups;
    std::vector<std::vector<std::string>> winning_reels_filled_groups;
    std::vector<int64_t> winning_grid_pattern_groups_prizes;
    std::vector<std::string> grid_win_animation_names;
    std::vector<int> winning_paylines;
    std::optional<BigWinAnimation> bigwin_animation;
    std::vector<SymbolAnimation> symbol_animations;

    bool is_multi_win = false; // of a summary

    // For the summary of a game's wins: sets is_multi_win when its win_results are more than one win.
    void CalculatePaylineWins();
    void CalculateWaysWins(const std::vector<std::string>& winningSymbolPaths);

    void AfterRead();
};

struct GameResult {
    GameType type = GameType::UNDEFINED;
    std::string game_mode_name;
    std::optional<std::string> api_event; // announced to the app
    bool is_free_spin = false;
    bool is_end_infinity_free_spins = false;
    int respin_index = 0; // from 1; 0: no respin
    int respin_count = 0;
    bool respins_early_end = false;
    std::optional<int> reelstrip_set; // 0 or absent: the mode's own strips
    int respins_awarded = 0;
    std::optional<bool> fast_win_display;
    // The last two are parts of the first. The win display needs all three.
    std::optional<int64_t> coins_won = 0;
    std::optional<int64_t> scatter_coins_won = 0;
    std::optional<int64_t> bonus_coins_won = 0;

    std::vector<int> reel_stop_times;
    std::vector<int> reel_stop_positions;
    std::vector<std::string> reel_symbols;       // on which the reels land
    std::vector<std::string> final_reel_symbols; // after this game's changes
    std::vector<std::string> tagged_symbols;
    std::vector<std::vector<std::string>> prize_values; // a reel: the label of each visible cell
    std::vector<std::string> individual_reel_symbols;   // the same for cells that are reels
    std::vector<std::string> final_individual_reel_symbols;
    std::vector<std::vector<std::string>> individual_prize_values;

    std::vector<std::string> winning_symbols;
    std::vector<int> winning_paylines;
    bool scatter_won = false;
    std::vector<std::shared_ptr<WinResult>> win_results; // in the order in which they are shown
    OrderedMap<int, std::string> payline_winning_symbols;
    OrderedMap<int, int64_t> payline_win_amounts;
    std::vector<std::shared_ptr<BonusPrize>> bonus_prizes;
    std::string anticipation_reels; // a character a reel: "." for none
    std::optional<BigWinAnimation> bigwin_animation;
    std::vector<SlotAnimationEvent> animations;
    int freespin_count = 0;

    // Wheel and pick'em games.
    int total_picks = 0; // or spins of the wheel
    int initial_picks = 0;
    int64_t initial_multiplier = 0;
    int64_t final_multiplier = 0;
    std::vector<PickemPrize> prizes_pickem;
    std::vector<int> prizes; // a pick or spin: the prize in the mode's pool
    std::vector<int64_t> coin_prizes;
    std::vector<int64_t> sets_coin_prizes; // in the order in which the sets complete

    std::vector<TextEvent> text_events;
    std::vector<CollectionEvent> collection_events;
    std::vector<JackpotEvent> jackpot_events;
    std::vector<SymbolAnimation> symbol_animations;
    std::vector<Expansion> expansions;
    std::vector<Explosion> explosions;
    std::vector<RandomWild> randoms;
    std::optional<PostSpinChanges> post_spin_changes;
    // Symbols to swap while reels spin, old id to new: on "all_reels", or on the reel that the key's number names.
    OrderedMap<std::string, OrderedMap<std::string, std::string>> pre_spin_changes;
    std::optional<std::vector<std::string>> newly_stuck_symbols; // absent: none stays; empty: those that are stuck do
    std::vector<std::string> delayed_stuck_symbols;
    std::optional<bool> remove_stuck_symbols;
    std::vector<std::string> transferred_symbols; // into the next game
    std::vector<std::string> pickem_match_symbols;
    std::optional<int> multiplier; // shown during free spins
    bool individual_reels = false;
    std::vector<EnableFlagInfo> flags_enabled;
    std::vector<std::string> flags_disabled;
    std::optional<HighlightOptions> highlight_options;
    std::vector<RoamingSymbol> roaming_symbols;

    // Set while it is played.
    int resultIndex = 0;
    std::weak_ptr<SpinResult> spinResult; // the spin it belongs to
    int currentWinResultIndex = 0;

    // Of a visible cell, reel and row from 0. Empty where the result does not say.
    std::string LandedSymbolAt(std::size_t reel, std::size_t row) const;
    // Only the symbol that the cell ends with has its value.
    std::string FinalValueOf(std::string_view symbolId, std::size_t reel, std::size_t row) const;

    void AfterRead();
};

}
