/*
 * Names the JSON fields of a game's result and brings what was read into a form that the rest can
 * compute with. The AfterRead methods drop null entries and clamp coins, places and times, so they
 * have to run before anything uses the values. The lookups by cell and the two Calculate methods
 * then rely on that: they check bounds of reels and rows, but not for null wins.
 */
#include "engine/core/result/GameResult.h"

#include "runtime/data/JsonFields.h"

namespace KVR::SlotEngine::Client::SDF {

// The names in these lists are the JSON keys. State of play, such as resultIndex, spinResult or
// is_multi_win, is left out of them and so does not come from the server.
JSON_FIELDS(PickemPrize, JSON_KEYS(PickemPrize, winning_prize, prize_index))
JSON_FIELDS(CollectionEvent, JSON_KEYS(CollectionEvent, event_name, collection_val1, collection_val2, won_collection,
                                       collected_symbols, collected_by_bet))
JSON_FIELDS(JackpotEvent,
            JSON_KEYS(JackpotEvent, jackpot_id, event_name, jackpot_value, won_jackpot, won_amount, countup_time))
JSON_FIELDS(SymbolAnimation, JSON_KEYS(SymbolAnimation, reel_index, offset, x_scale, y_scale))
JSON_FIELDS(SymbolReplacement, JSON_KEYS(SymbolReplacement, x, y, symbol, tag))
JSON_FIELDS(Expansion, JSON_KEYS(Expansion, reel, triggering_position, fill_with_symbols, added_symbol, animation, clip,
                                 symbol_replacements))
JSON_FIELDS(Explosion, JSON_KEYS(Explosion, animation, clip, x, y, symbol_replacements))
JSON_FIELDS(RandomWild, JSON_KEYS(RandomWild, animation, x, y, mode, bounding_region, symbol_replacements))
JSON_FIELDS(PostSpinChanges, JSON_KEYS(PostSpinChanges, changed_symbols, tagged_symbols))
JSON_FIELDS(RoamingSymbol, JSON_KEYS(RoamingSymbol, old_x, old_y, new_x, new_y, symbol, value))
JSON_FIELDS(BonusPrize, JSON_KEYS(BonusPrize, game_type, game_name, rounds, multiplier, retrigger_rounds,
                                  is_infinity_free_spins, end_symbols_infinity_free_spins, choices))
JSON_FIELDS(BonusPrizeChoice, JSON_KEYS(BonusPrizeChoice, bonus_prize))
JSON_FIELDS(WinResult,
            JSON_KEYS(WinResult, reel_symbols, win_results, is_scatter, is_bonus_prize, fast_win_display,
                      is_five_kind_won, is_six_kind_won, starting_coins, coins_won, scatter_coins_won, bonus_coins_won,
                      grid_coins_won, winning_symbols, winning_scatter_groups, winning_grid_pattern_groups,
                      winning_reels_filled_groups, winning_grid_pattern_groups_prizes, grid_win_animation_names,
                      winning_paylines, bigwin_animation, symbol_animations))
JSON_FIELDS(GameResult,
            JSON_KEYS(GameResult, type, game_mode_name, api_event, is_free_spin, is_end_infinity_free_spins,
                      respin_index, respin_count, respins_early_end, reelstrip_set, respins_awarded, fast_win_display,
                      coins_won, scatter_coins_won, bonus_coins_won, reel_stop_times, reel_stop_positions, reel_symbols,
                      final_reel_symbols, tagged_symbols, prize_values, individual_reel_symbols,
                      final_individual_reel_symbols, individual_prize_values, winning_symbols, winning_paylines,
                      scatter_won, win_results, payline_winning_symbols, payline_win_amounts, bonus_prizes,
                      anticipation_reels, bigwin_animation, animations, freespin_count, total_picks, initial_picks,
                      initial_multiplier, final_multiplier, prizes_pickem, prizes, coin_prizes, sets_coin_prizes,
                      text_events, collection_events, jackpot_events, symbol_animations, expansions, explosions,
                      randoms, post_spin_changes, pre_spin_changes, newly_stuck_symbols, delayed_stuck_symbols,
                      remove_stuck_symbols, transferred_symbols, pickem_match_symbols, multiplier, individual_reels,
                      flags_enabled, flags_disabled, highlight_options, roaming_symbols))

namespace {

// Far beyond any result. Whoever presents one can add and subtract its numbers without a thought.
constexpr int FarthestPlace = 1'000'000, LongestSpin = 60'000;
// About a thousandth of what int64_t holds, so that 1000 such amounts still add up without
// overflow. It also lies below 2 to the power of 53, up to which a double holds each whole number
// exactly.
constexpr int64_t MostCoins = 9'000'000'000'000'000;

// Clamps each argument in place: 1,500,000 becomes 1,000,000. This only keeps sums from
// overflowing; a place within the limits may still lie outside the grid.
template <class... Places>
void LimitPlaces(Places&... places) {
    ((places = std::clamp(places, -FarthestPlace, FarthestPlace)), ...);
}

void Limit(std::vector<int>& places) {
    for (int& place : places)
        LimitPlaces(place);
}

void Limit(std::vector<SymbolAnimation>& blocks) {
    for (auto& block : blocks)
        LimitPlaces(block.reel_index, block.offset, block.x_scale, block.y_scale);
}

void Limit(std::vector<SymbolReplacement>& replacements) {
    for (auto& replacement : replacements)
        LimitPlaces(replacement.x, replacement.y);
}

// The first character of a reel is the symbol above its window.
std::string SymbolAt(const std::vector<std::string>& reels, std::size_t reel, std::size_t row) {
    // Row 0 is therefore the second character. For the reel "ABCD", row 0 gives "B", row 2 gives
    // "D" and row 3 gives an empty text, as does a reel that does not exist.
    return reel < reels.size() && row + 1 < reels[reel].size() ? reels[reel].substr(row + 1, 1) : "";
}

}

// Works in place and keeps the sign, so a negative amount stays negative.
void LimitCoins(int64_t& coins) {
    coins = std::clamp(coins, -MostCoins, MostCoins);
}

void RandomWild::AfterRead() {
    // Code that finds the region not empty can then use all four places without checking the size
    // again.
    if (bounding_region.size() != 4) bounding_region.clear();
    LimitPlaces(x, y);
    Limit(bounding_region);
    Limit(symbol_replacements);
}

void WinResult::AfterRead() {
    // The Calculate methods follow these pointers without a check, so a null entry has to go
    // first.
    std::erase(win_results, nullptr);
    for (auto* coins : {&starting_coins, &coins_won, &scatter_coins_won, &bonus_coins_won, &grid_coins_won})
        LimitCoins(*coins);
    Limit(winning_paylines);
    Limit(symbol_animations);
}

void GameResult::AfterRead() {
    std::erase(win_results, nullptr);
    // FindPrize in the recovery of spins, among others, reads each prize without a check for null.
    std::erase(bonus_prizes, nullptr);
    // An absent amount stays absent and does not become 0, since the win display tells the two
    // apart.
    for (auto* coins : {&coins_won, &scatter_coins_won, &bonus_coins_won})
        if (*coins) LimitCoins(**coins);
    for (auto& [line, coins] : payline_win_amounts)
        LimitCoins(coins);
    for (int& time : reel_stop_times)
        time = std::clamp(time, 0, LongestSpin);
    Limit(winning_paylines);
    Limit(symbol_animations);
    for (auto& expansion : expansions) {
        LimitPlaces(expansion.reel);
        Limit(expansion.symbol_replacements);
        // A position that remains is 0 or more, and -1 becomes absent. An empty optional also
        // compares as less than 0; resetting it changes nothing.
        if (expansion.triggering_position < 0) expansion.triggering_position.reset();
    }
    for (auto& explosion : explosions) {
        LimitPlaces(explosion.x, explosion.y);
        Limit(explosion.symbol_replacements);
    }
}

std::string GameResult::LandedSymbolAt(std::size_t reel, std::size_t row) const {
    return SymbolAt(reel_symbols, reel, row);
}

std::string GameResult::FinalValueOf(std::string_view symbolId, std::size_t reel, std::size_t row) const {
    // The labels have no entry for the symbol above the window, so row is used as it is, while
    // SymbolAt moves on by one. With the final reel "XAB" and the labels "5" and "9", row 1 gives
    // "9" for the symbol "B" and an empty text for "A".
    bool hasValue = reel < prize_values.size() && row < prize_values[reel].size();
    return hasValue && SymbolAt(final_reel_symbols, reel, row) == symbolId ? prize_values[reel][row] : "";
}

void WinResult::CalculatePaylineWins() {
    std::size_t lines = 0, scatters = 0, patterns = 0, kinds = 0;
    for (auto& win : win_results) {
        lines += win->winning_paylines.size();
        scatters += win->winning_scatter_groups.size();
        patterns += win->winning_grid_pattern_groups.size();
        // Counts the kinds of win within each entry, which catches one payline together with one
        // scatter group: both sums are 1, but kinds is 2. A single payline leaves all four at 1 or
        // below and is no multi win.
        kinds += !win->winning_paylines.empty() + !win->winning_scatter_groups.empty() +
                 !win->winning_grid_pattern_groups.empty();
    }
    // The flag is only ever set here, not cleared, so a summary that is used again keeps it.
    if (std::max({lines, scatters, patterns, kinds}) > 1) is_multi_win = true;
}

void WinResult::CalculateWaysWins(const std::vector<std::string>& winningSymbolPaths) {
    // The paths take the place of the paylines, which are not looked at here. Any number of paths
    // counts as one kind, so one path and one scatter group make 2.
    std::size_t scatters = 0, patterns = 0, kinds = !winningSymbolPaths.empty();
    for (auto& win : win_results) {
        scatters += win->winning_scatter_groups.size();
        patterns += win->winning_grid_pattern_groups.size();
        kinds += !win->winning_scatter_groups.empty() + !win->winning_grid_pattern_groups.empty();
    }
    if (std::max({winningSymbolPaths.size(), scatters, patterns, kinds}) > 1) is_multi_win = true;
}

}
