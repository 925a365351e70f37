// The definition of a mode that is played on reels. Lists "a reel" go from left to right. Times in milliseconds, speeds
// in thousandths of a world unit a second.
#pragma once

#include "engine/core/definition/SlotDefinition.h"
#include "engine/core/definition/SymbolData.h"
#include "engine/core/result/BonusPrize.h"

namespace KVR::SlotEngine::Client::SDF {

NAMED_ENUM(SpinExperience, CLASSIC, BACKWARDS, COLLAPSING)
WIRE_NAMES(SpinExperience, "classic", "backwards", "collapsing")

// Whether each cell of the grid is a reel of its own.
NAMED_ENUM(IndividualReelsType, DISABLED, CONDITIONAL, ENABLED)
WIRE_NAMES(IndividualReelsType, "Disabled", "Conditional", "Enabled")

NAMED_ENUM(SlotType, PAYLINES, WAYS)
WIRE_NAMES(SlotType, "paylines", "ways")

NAMED_ENUM(ZSortOrder, BOTTOM_TO_TOP, TOP_TO_BOTTOM)
WIRE_NAMES(ZSortOrder, "bottom_to_top", "top_to_bottom")

// Strips to show instead of the mode's own when a result asks for them.
struct ReelStripSets {
    std::string name;
    int weight = 0;
    std::vector<std::string> math_reelstrips;
    std::vector<std::string> display_reelstrips;
};

// One entry a cell, reel by reel.
struct IndividualReelsOptions {
    std::vector<int> reel_spin_speeds;
    std::vector<int> reel_slam_speeds;
    std::vector<int> reel_start_times;
    std::vector<int> reel_stop_times;
    std::vector<int> reel_force_stop_times;
};

struct ReelStartRollbackInfo {
    std::optional<float> rollup_distance; // cells
    std::optional<float> rollup_duration;
    std::optional<int> duration_of_acceleration;
};

struct ReelEndBounceInfo {
    std::optional<unsigned> deceleration_starting_displacement; // symbols left to land
    std::optional<unsigned> bounce_cycles;
    std::optional<float> bounce_distance_below; // cells
    std::optional<float> bounce_distance_above;
    std::optional<int> bounce_duration_below;
    std::optional<int> bounce_duration_roll_back;
    std::optional<int> bounce_duration_roll_forward;
};

// What differs during auto spins; what is absent stays as it is.
struct AutoSpinExperience {
    std::optional<std::vector<WinCelebrationStyle>> win_celebration_order;
    bool prefer_win_celebration_order = false;
    std::vector<WinCelebrationStyle> win_celebration_flow_include_filter;
    std::vector<int> reel_spin_speeds;
    std::optional<std::vector<int>> reel_start_times;
    std::optional<std::vector<int>> reel_stop_times;
};

struct PrizeData {
    std::string win_type;
    std::string symbol;
    int number = 0;
    std::optional<BonusPrize> bonus_prize;
    std::string collection_id;
    std::string text_location;
    std::optional<int> qualifying_bet;
};

struct Paytable {
    OrderedMap<std::string, std::shared_ptr<SymbolData>> symbol_list; // by symbol id
    std::vector<PrizeData> prize_list;
};

struct PayLineNode {
    int reel_index = 0;
    int offset = 0; // the row
};

// What reels do that may still complete a row of this symbol.
struct AnticipationEffect {
    std::string symbol;
    int threshold = 0;
    std::vector<int> extra_durations;
    std::vector<int> speedups; // a reel: the factor of its speed
    std::vector<std::string> sounds;
    std::vector<std::string> animations;
    std::vector<int> tease_slowdowns;

    // For a symbol without an effect of its own.
    static AnticipationEffect CreateDefault(std::string_view symbol, int reels);
};

struct CollapseOptions {
    std::optional<int> collapse_spacing_delay;
    std::string drop_sound;
    std::string landing_sound;
    std::optional<float> collapse_gravity;
    std::optional<bool> collapse_before_spin;
};

// Which reels and symbols are dimmed. Numbers from 1; absent: all.
struct HighlightOptions {
    std::optional<std::vector<int>> reel_list_individual; // of cells that are reels
    std::optional<std::vector<int>> reel_list;
    std::optional<std::string> highlighted_symbols; // ids that are never dimmed
    std::optional<float> dimming_percentage;
    std::string replacement_symbol;
};

NAMED_ENUM(AnimationStyle, SERIAL, PARALLEL)
WIRE_NAMES(AnimationStyle, "serial", "parallel")

struct RandomWildsAnimationStyle {
    AnimationStyle animation_style = AnimationStyle::SERIAL;
    std::optional<int> reveal_delay;
    std::optional<int> delay_between_reveals;
};

// A flag that a result switches on.
struct EnableFlagInfo {
    std::string flag_name;
    int rounds = 0;
};

struct ExtraWilds {}; // what counts is that it is there

struct SlotGameDefinition : GameDefinition {
    SpinExperience spin_experience = SpinExperience::CLASSIC;
    std::vector<ReelStripSets> reelstrip_sets; // results count them from 1
    std::vector<CountingText> counting_text;
    std::vector<ShortenedNumberText> shortened_number_text;
    int number_of_reels = 0;
    std::vector<float> turbo_options;     // speed factors
    std::vector<char> reel_anchors;       // a reel: T(op), B(ottom) or C(entre)
    std::vector<int> reel_symbol_heights; // a reel: rows that are seen
    IndividualReelsType individual_reels = IndividualReelsType::DISABLED;
    std::optional<IndividualReelsOptions> individual_reel_options;
    std::vector<int> reel_spin_speeds;
    std::vector<int> reel_slam_speeds; // when the player stops the reels
    std::vector<int> reel_start_times;
    std::vector<int> reel_stop_times;
    std::vector<int> reel_force_stop_times;
    int reel_end_sound_offset = 0;
    std::vector<int64_t> bet_options;
    bool bet_wraparound = false;
    std::vector<int> payline_options;
    std::optional<WinCelebrationOptions> win_celebration_options;
    std::optional<TransformationOptions> transformation_options;
    std::optional<ReelStartRollbackInfo> reel_start_rollback_info;
    std::optional<ReelEndBounceInfo> reel_endbounce_info;
    SlotType slot_type = SlotType::PAYLINES;
    std::optional<ZSortOrder> zsort_order;
    std::vector<std::string> math_reelstrips;
    std::vector<std::string> display_reelstrips; // a reel: the ids that pass while it spins
    int delay_between_autospins = 0;
    Paytable paytable;
    std::vector<TextEvent> text_events;
    std::vector<std::vector<PayLineNode>> paylines;
    std::vector<AnticipationEffect> anticipation_effects;
    int anticipation_stop_mode = 0;
    std::vector<int> autospin_quantity_options;
    std::optional<CollapseOptions> collapse_options;
    std::optional<bool> sequential_wilds; // absent: true
    std::optional<int> wilds_duration;
    std::optional<int> expanding_wilds_intro_length;
    std::optional<int> exploding_wilds_intro_length;
    std::optional<int> random_wilds_group_interval;
    std::optional<int> random_wilds_group_intro_length;
    std::optional<int> random_wilds_symbol_interval;
    bool pays_both_ways = false;
    std::optional<RandomWildsAnimationStyle> random_wilds_animation_style;
    std::optional<AutoSpinExperience> autospin_experience;
    std::optional<HighlightOptions> highlight_options;
    std::optional<ExtraWilds> permanent_wilds;
};

}
