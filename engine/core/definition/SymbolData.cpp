/*
 * Maps symbols, their values and the reveal options to JSON, and draws a random value for a
 * symbol's label from the table read that way.
 */
#include "engine/core/definition/SymbolData.h"

#include "runtime/core/Random.h"
#include "runtime/data/JsonFields.h"
#include "runtime/draw/Sprite.h"

namespace KVR::SlotEngine::Client::SDF {

// The table of values is the exception to keys named after members: its key is "value". The
// members set while the machine runs, such as sprite and canDim, are not listed.
JSON_FIELDS(SymbolValue, JSON_KEYS(SymbolValue, weight, client_weight, coin_pay, name))
JSON_FIELDS(SymbolData,
            JSON_KEYS(SymbolData, roaming_type, roaming_destination_reel_weights, roaming_destination_row_weights,
                      roam_speed, roaming_wilds_stop_state, roaming_wilds_stop_time, path, landing_symbol_sound,
                      is_landing_symbol_animation_on, landing_symbol_animation_name,
                      landing_symbol_animation_delta_time, landing_symbol_path, landing_symbol_priority, scale_style,
                      big_symbol_scale_style, multiplier, substitutes_for, is_big_symbol, is_oversized_symbol,
                      is_random_wild),
            Optional("value", &SymbolData::value_table))
JSON_FIELDS(TransformationOptions,
            JSON_KEYS(TransformationOptions, reveal_animation, reveal_sound, sequential_reveal, delayed_reveal,
                      reveal_duration, reveal_use_spine_duration, horizontal_reveal))

const SymbolValue* SymbolData::GetRandomValue() const {
    // One weight for each value, in the table's order, so that the index drawn also fits
    // value_table.
    std::vector<double> weights;
    // A client weight of 0 counts too: it replaces a weight of 3 by 0.
    for (auto& value : value_table)
        weights.push_back(value.client_weight.value_or(value.weight));
    // A negative pick means that nothing could be drawn. The pointer returned goes into
    // value_table and lasts only until that table changes.
    int pick = Random::Shared().Weighted(weights);
    return pick < 0 ? nullptr : &value_table[std::size_t(pick)];
}

}
