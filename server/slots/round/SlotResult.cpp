/*
 * Names the members of the result types that are exchanged as JSON, and looks across the answers
 * of a round. The lists stand apart from the structs, so a new member that the client or the saved
 * state should carry has to be added here as well as in the header. Round has no list: its answers
 * are SpinResults of their own. Its two methods treat `later` differently, since coins follow one
 * option of a choice while games are gathered from all of them.
 */
#include "server/slots/round/SlotResult.h"

namespace Server::Slots {

// A prize can hold choices that hold prizes again, which is why Choice has a list of its own.
JSON_FIELDS(BonusPrize,
            JSON_KEYS(BonusPrize, game_type, game_name, rounds, multiplier, is_infinity_free_spins, choices))
JSON_FIELDS(BonusPrize::Choice, JSON_KEYS(BonusPrize::Choice, bonus_prize))
JSON_FIELDS(WinResult, JSON_KEYS(WinResult, starting_coins, coins_won, scatter_coins_won, bonus_coins_won, is_scatter,
                                 is_bonus_prize, is_five_kind_won, is_six_kind_won, winning_symbols, winning_paylines,
                                 winning_scatter_groups, winning_reels_filled_groups, winning_grid_pattern_groups,
                                 winning_grid_pattern_groups_prizes, grid_win_animation_names, bigwin_animation))
JSON_FIELDS(SymbolReplacement, JSON_KEYS(SymbolReplacement, x, y, symbol, tag))
JSON_FIELDS(Expansion, JSON_KEYS(Expansion, reel, triggering_position, fill_with_symbols, added_symbol, animation,
                                 symbol_replacements))
JSON_FIELDS(WildGroup, JSON_KEYS(WildGroup, x, y, animation, bounding_region, symbol_replacements))
JSON_FIELDS(PostSpinChanges, JSON_KEYS(PostSpinChanges, changed_symbols, tagged_symbols))
JSON_FIELDS(RoamingSymbol, JSON_KEYS(RoamingSymbol, old_x, old_y, new_x, new_y))
JSON_FIELDS(SymbolAnimation, JSON_KEYS(SymbolAnimation, reel_index, offset, x_scale, y_scale))
JSON_FIELDS(EnabledFlag, JSON_KEYS(EnabledFlag, flag_name, rounds))
JSON_FIELDS(JackpotEvent,
            JSON_KEYS(JackpotEvent, jackpot_id, event_name, jackpot_value, countup_time, won_jackpot, won_amount))
JSON_FIELDS(CollectionEvent, JSON_KEYS(CollectionEvent, event_name, collection_val1, collection_val2, won_collection,
                                       collected_symbols, collected_by_bet))
JSON_FIELDS(PickemPrize, JSON_KEYS(PickemPrize, winning_prize, prize_index))
JSON_FIELDS(GameResult,
            JSON_KEYS(GameResult, type, game_mode_name, coins_won, scatter_coins_won, bonus_coins_won, bonus_prizes,
                      is_free_spin, is_end_infinity_free_spins, multiplier, reelstrip_set, reel_symbols,
                      final_reel_symbols, reel_stop_times, anticipation_reels, individual_reels, prize_values,
                      win_results, winning_symbols, winning_paylines, payline_winning_symbols, payline_win_amounts,
                      symbol_animations, jackpot_events, collection_events, pre_spin_changes, highlight_options,
                      bigwin_animation, post_spin_changes, expansions, explosions, randoms, animations,
                      newly_stuck_symbols, delayed_stuck_symbols, transferred_symbols, remove_stuck_symbols,
                      roaming_symbols, flags_enabled, flags_disabled, respin_index, respin_count, respins_awarded,
                      respins_early_end, total_picks, initial_picks, final_multiplier, prizes, prizes_pickem,
                      coin_prizes, sets_coin_prizes))
JSON_FIELDS(SubGame, JSON_KEYS(SubGame, game_mode, prize_count, transferred_symbols, is_infinity_free_spins, choices))
JSON_FIELDS(SubGame::Choice, JSON_KEYS(SubGame::Choice, sub_games))
JSON_FIELDS(GameState, JSON_KEYS(GameState, locked_bet, main_stuck_symbols, flags))
JSON_FIELDS(SpinResult,
            JSON_KEYS(SpinResult, game_state, game_results, sub_games, total_coins_won, line_bet, total_bet))
JSON_FIELDS(UpdatePacket, JSON_KEYS(UpdatePacket, game_state, jackpot_events, collection_events))
JSON_FIELDS(MachineState, JSON_KEYS(MachineState, told, pots, meters))

int64_t Round::Coins(std::size_t option) const {
    // Without a choice all later answers count and `option` does not matter; with one, only the
    // chosen answer is added to the first. If the first won 50 and the later ones 20 and 30, the
    // sum is 100 without a choice, and 70 or 80 with one. An option past the end adds nothing,
    // leaving 50.
    int64_t coins = first.total_coins_won;
    for (std::size_t i = 0; i < later.size(); ++i)
        if (!isChoice || i == option) coins += later[i].total_coins_won;
    return coins;
}

std::vector<const GameResult*> Round::Games() const {
    // The pointers lead into this round, so they hold only while it lives and its answers are
    // neither moved nor added to. For a choice, the coins of these games can come to more than
    // Coins gives, because the options that were not taken are included.
    std::vector<const GameResult*> games;
    for (auto& game : first.game_results)
        games.push_back(&game);
    for (auto& answer : later)
        for (auto& game : answer.game_results)
            games.push_back(&game);
    return games;
}

}
