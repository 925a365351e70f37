/*
 * Ties the members of the prize, pick set, wheel and pick game structs to the JSON keys they are
 * read from. CreateGameDefinition in DefinitionReader.cpp picks the wheel or the pick struct by
 * the mode's type and fills it through these lists.
 */
#include "engine/core/definition/BonusGameDefinitions.h"

#include "runtime/data/JsonFields.h"

namespace KVR::SlotEngine::Client::SDF {

// A member that is added to one of these structs must be listed here too, or its value in the JSON
// never reaches it.
JSON_FIELDS(PrizePool,
            JSON_KEYS(PrizePool, weight, winning_sound, coin_pay, bonus_prize, winning_image, winning_text_image, sets))
JSON_FIELDS(PickemSet, JSON_KEYS(PickemSet, count, winning_sound))
JSON_FIELDS_DERIVED(WheelGameDefinition, GameDefinition,
                    JSON_KEYS(WheelGameDefinition, spin_clockwise, spin_speed, windback_degrees, windback_duration,
                              acceleration_degrees, acceleration_duration, deceleration_degrees, spin_start_delay,
                              spin_min_duration, spin_max_duration, duration_after_coin_count, display_coins_duration,
                              prize_pool))
JSON_FIELDS_DERIVED(MatchPickemGameDefinition, GameDefinition,
                    JSON_KEYS(MatchPickemGameDefinition, prize_pool, set_prize_table, multiplier_usage_mode,
                              multiplier_combine_mode, reveal_fade_duration, win_all_reveal_start,
                              win_all_reveal_fade_duration, win_all_reveal_spacing, win_all_reveal_end,
                              losing_reveal_start, losing_reveal_fade_duration, losing_reveal_end))

}
