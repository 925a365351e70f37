/*
 * Maps the JSON of a reel game onto SlotGameDefinition and the structs nested in it, and builds
 * the anticipation effect for symbols that have none of their own. The small tables describe the
 * parts; the last one joins them and names GameDefinition as its base, whose own keys are listed
 * with the shared definitions. A new member needs an entry in its struct's table as well, or the
 * definition file cannot set it.
 */
#include "engine/core/definition/SlotGameDefinition.h"

#include "runtime/data/JsonFields.h"

namespace KVR::SlotEngine::Client::SDF {

// The lists use the members' own names as keys, so renaming a member here and in the struct also
// changes what the definition file has to say. ExtraWilds has a table without keys because it
// holds no data: permanent_wilds is an optional, and only its presence carries meaning.
JSON_FIELDS(ReelStripSets, JSON_KEYS(ReelStripSets, name, weight, math_reelstrips, display_reelstrips))
JSON_FIELDS(IndividualReelsOptions, JSON_KEYS(IndividualReelsOptions, reel_spin_speeds, reel_slam_speeds,
                                              reel_start_times, reel_stop_times, reel_force_stop_times))
JSON_FIELDS(ReelStartRollbackInfo,
            JSON_KEYS(ReelStartRollbackInfo, rollup_distance, rollup_duration, duration_of_acceleration))
JSON_FIELDS(ReelEndBounceInfo, JSON_KEYS(ReelEndBounceInfo, deceleration_starting_displacement, bounce_cycles,
                                         bounce_distance_below, bounce_distance_above, bounce_duration_below,
                                         bounce_duration_roll_back, bounce_duration_roll_forward))
JSON_FIELDS(AutoSpinExperience,
            JSON_KEYS(AutoSpinExperience, win_celebration_order, prefer_win_celebration_order,
                      win_celebration_flow_include_filter, reel_spin_speeds, reel_start_times, reel_stop_times))
JSON_FIELDS(PrizeData,
            JSON_KEYS(PrizeData, win_type, symbol, number, bonus_prize, collection_id, text_location, qualifying_bet))
JSON_FIELDS(Paytable, JSON_KEYS(Paytable, symbol_list, prize_list))
JSON_FIELDS(PayLineNode, JSON_KEYS(PayLineNode, reel_index, offset))
JSON_FIELDS(AnticipationEffect, JSON_KEYS(AnticipationEffect, symbol, threshold, extra_durations, speedups, sounds,
                                          animations, tease_slowdowns))
JSON_FIELDS(CollapseOptions, JSON_KEYS(CollapseOptions, collapse_spacing_delay, drop_sound, landing_sound,
                                       collapse_gravity, collapse_before_spin))
JSON_FIELDS(HighlightOptions, JSON_KEYS(HighlightOptions, reel_list_individual, reel_list, highlighted_symbols,
                                        dimming_percentage, replacement_symbol))
JSON_FIELDS(RandomWildsAnimationStyle,
            JSON_KEYS(RandomWildsAnimationStyle, animation_style, reveal_delay, delay_between_reveals))
JSON_FIELDS(EnableFlagInfo, JSON_KEYS(EnableFlagInfo, flag_name, rounds))
JSON_FIELDS(ExtraWilds)
JSON_FIELDS_DERIVED(SlotGameDefinition, GameDefinition,
                    JSON_KEYS(SlotGameDefinition, spin_experience, reelstrip_sets, counting_text, shortened_number_text,
                              number_of_reels, turbo_options, reel_anchors, reel_symbol_heights, individual_reels,
                              individual_reel_options, reel_spin_speeds, reel_slam_speeds, reel_start_times,
                              reel_stop_times, reel_force_stop_times, reel_end_sound_offset, bet_options,
                              bet_wraparound, payline_options, win_celebration_options, transformation_options,
                              reel_start_rollback_info, reel_endbounce_info, slot_type, zsort_order, math_reelstrips,
                              display_reelstrips, delay_between_autospins, paytable, text_events, paylines,
                              anticipation_effects, anticipation_stop_mode, autospin_quantity_options, collapse_options,
                              sequential_wilds, wilds_duration, expanding_wilds_intro_length,
                              exploding_wilds_intro_length, random_wilds_group_interval,
                              random_wilds_group_intro_length, random_wilds_symbol_interval, pays_both_ways,
                              random_wilds_animation_style, autospin_experience, highlight_options, permanent_wilds))

AnticipationEffect AnticipationEffect::CreateDefault(std::string_view symbol, int reels) {
    // Milliseconds that are added for a reel, and the factor of its speed; every reel gets the
    // same pair.
    constexpr int duration = 1000, speedup = 4;
    // A negative number of reels becomes 0 before the cast, since as an unsigned size it would
    // turn into a huge count. With 0 the lists below are simply empty.
    auto count = std::size_t(std::max(reels, 0));
    // The parentheses matter: they ask for count copies, while braces would make a list of the two
    // numbers. For 5 reels this gives five times 1000, five times 4 and five times "none". The
    // sounds name their element type because it would otherwise be deduced as a character pointer.
    // Animations and slowdowns stay empty, so they cannot be indexed by reel like the other lists.
    return {.symbol = std::string(symbol),
            .threshold = 1,
            .extra_durations = std::vector(count, duration),
            .speedups = std::vector(count, speedup),
            .sounds = std::vector<std::string>(count, "none"),
            .animations = {},
            .tease_slowdowns = {}};
}

}
