// A symbol of a machine's paytable. Reel strips and spin results name it by one character, its id.
#pragma once

#include "engine/core/Records.h"

#include <optional>
#include <string>
#include <vector>

namespace KVR::SlotEngine::Client::SDF {

NAMED_ENUM(RoamingType, NONE, HORIZONTAL, VERTICAL, ORTHOGONAL)
WIRE_NAMES(RoamingType, "none", "horizontal", "vertical", "orthogonal")

NAMED_ENUM(RoamingStopType, None, AfterSpinEnds, WithSpinEnding)
WIRE_NAMES(RoamingStopType, "none", "after_spin_ends", "simultaneously_with_spin_ending")

NAMED_ENUM(ScaleStyle, UNIFORM, NONE, NONUNIFORM, UNIFORMWIDTH, UNIFORMHEIGHT, NONUNIFORMWIDTH, NONUNIFORMHEIGHT)
WIRE_NAMES(ScaleStyle, "uniform", "none", "nonuniform", "uniform_width", "uniform_height", "nonuniform_width",
           "nonuniform_height")

// What the label on a symbol may say.
struct SymbolValue {
    int weight = 1;
    std::optional<int> client_weight; // counts instead of the weight
    int64_t coin_pay = 0;             // coins for each coin of the bet
    std::string name;                 // shown instead of an amount
};

struct SymbolData {
    RoamingType roaming_type = RoamingType::NONE;
    std::vector<float> roaming_destination_reel_weights; // below 1: not there; an empty list allows every reel
    std::vector<float> roaming_destination_row_weights;
    int roam_speed = 0; // thousandths of a world unit a second
    RoamingStopType roaming_wilds_stop_state = RoamingStopType::None;
    float roaming_wilds_stop_time = 0; // milliseconds

    std::string path; // its picture; also the name of its sounds
    bool landing_symbol_sound = false;
    bool is_landing_symbol_animation_on = false;
    std::string landing_symbol_animation_name;
    int landing_symbol_animation_delta_time = 0; // milliseconds after the reel's stop
    std::string landing_symbol_path;             // the sound
    int landing_symbol_priority = 0;             // the lowest of a reel is heard
    ScaleStyle scale_style = ScaleStyle::UNIFORM;
    std::optional<ScaleStyle> big_symbol_scale_style;
    int multiplier = 0;
    std::string substitutes_for; // ids; a wild has some
    bool is_big_symbol = false;
    bool is_oversized_symbol = false;
    bool is_random_wild = false;
    std::vector<SymbolValue> value_table;

    // Set while the machine runs.
    Vec3 scale{1, 1, 1};
    Asset<Sprite> sprite;
    OrderedMap<std::string, Asset<Sprite>> aspectRatioToSprite; // by screen shape, such as "16x9"
    bool canDim = false;
    float dimmingPercentage = 100;
    std::string replacementSymbol; // drawn in its place when dimmed

    // One of its values, each as often as its weight says. None when no weight is above 0.
    const SymbolValue* GetRandomValue() const;
};

// How mystery symbols turn into what they hide. The mystery manager fills in what is absent.
struct TransformationOptions {
    std::string reveal_animation;
    std::string reveal_sound;
    std::optional<bool> sequential_reveal;
    std::optional<bool> delayed_reveal;
    std::optional<unsigned> reveal_duration; // milliseconds
    std::optional<bool> reveal_use_spine_duration;
    std::optional<bool> horizontal_reveal;
};

}
