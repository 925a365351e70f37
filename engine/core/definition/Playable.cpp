/*
 * Refuses slot definitions whose numbers lie outside fixed limits. CheckPlayable goes through the
 * modes and runs the grid, movement and feature checks on those with a slot definition. These hand
 * each member to Require, which throws at the first bad value; CheckPlayable catches that error
 * and throws it again with the mode's name in front. Nothing is corrected or changed.
 */
#include "engine/core/definition/Playable.h"

#include "engine/core/definition/SlotGameDefinition.h"
#include "runtime/data/Json.h"

#include <fmt/format.h>

namespace KVR::SlotEngine::Client::SDF {

namespace {

struct Range {
    double least, most;
};
// Both ends are allowed. Reels, Rows, Speed and Factor exclude 0, and Offset is the one range that
// goes below it.
constexpr Range Reels{1, 100}, Rows{1, 100}, Speed{1000, 1'000'000}, Factor{0.1, 100}, Cells{0, 10}, Count{0, 100};
constexpr Range Wait{0, 60'000}, Movement{0, 10'000}, Offset{-10'000, 10'000}, Gravity{0, 10'000};

// Calls itself to get at the numbers: an optional is unwrapped, a list is checked entry by entry.
// An optional without a value and an empty list pass.
template <class T>
void Require(std::string_view key, const T& value, Range range) {
    if constexpr (requires { value.has_value(); }) {
        if (value) Require(key, *value, range);
    } else if constexpr (std::ranges::range<T>) {
        for (auto& entry : value)
            Require(key, entry, range);
    } else if (!(double(value) >= range.least && double(value) <= range.most)) {
        // The condition is a negated "inside", not an "outside", so NaN, for which every
        // comparison is false, ends up here as well.
        throw JsonError(fmt::format("{}: {} is not between {} and {}", key, value, range.least, range.most));
    }
}

// The member's name is its key.
#define REQUIRE(record, member, range) Require(#member, (record).member, range)

// A mode's, or its cells'.
template <class T>
void CheckTiming(const T& reels) {
    REQUIRE(reels, reel_spin_speeds, Speed);
    REQUIRE(reels, reel_start_times, Wait);
    REQUIRE(reels, reel_stop_times, Wait);
    // Lets the function compile for a type without slam speeds. Only that member is asked for, so
    // a type that has it must have reel_force_stop_times too.
    if constexpr (requires { reels.reel_slam_speeds; }) {
        REQUIRE(reels, reel_slam_speeds, Speed);
        REQUIRE(reels, reel_force_stop_times, Wait);
    }
}

void CheckGrid(const SlotGameDefinition& slot) {
    REQUIRE(slot, number_of_reels, Reels);
    REQUIRE(slot, reel_symbol_heights, Rows);
    // Spare heights are accepted, missing ones are not. A single height for 5 reels fails here
    // unless CompleteReelLists has already repeated it for the others.
    if (auto heights = int(slot.reel_symbol_heights.size()); heights < slot.number_of_reels)
        throw JsonError(
            fmt::format("reel_symbol_heights: {} heights, but number_of_reels is {}", heights, slot.number_of_reels));
}

void CheckMovement(const SlotGameDefinition& slot) {
    CheckTiming(slot);
    // Cells and automatic spins can bring times and speeds of their own, which need the same
    // limits as the mode's.
    if (slot.individual_reel_options) CheckTiming(*slot.individual_reel_options);
    if (slot.autospin_experience) CheckTiming(*slot.autospin_experience);
    REQUIRE(slot, turbo_options, Factor);
    REQUIRE(slot, reel_end_sound_offset, Offset);
    for (auto& effect : slot.anticipation_effects)
        REQUIRE(effect, speedups, Factor);
    if (auto& start = slot.reel_start_rollback_info) {
        REQUIRE(*start, rollup_distance, Cells);
        REQUIRE(*start, rollup_duration, Movement);
        REQUIRE(*start, duration_of_acceleration, Movement);
    }
    if (auto& bounce = slot.reel_endbounce_info) {
        REQUIRE(*bounce, deceleration_starting_displacement, Count);
        REQUIRE(*bounce, bounce_cycles, Count);
        REQUIRE(*bounce, bounce_distance_below, Cells);
        REQUIRE(*bounce, bounce_distance_above, Cells);
        REQUIRE(*bounce, bounce_duration_below, Movement);
        REQUIRE(*bounce, bounce_duration_roll_back, Movement);
        REQUIRE(*bounce, bounce_duration_roll_forward, Movement);
    }
    if (auto& collapse = slot.collapse_options) {
        REQUIRE(*collapse, collapse_gravity, Gravity);
        REQUIRE(*collapse, collapse_spacing_delay, Movement);
    }
}

void CheckFeatures(const SlotGameDefinition& slot) {
    REQUIRE(slot, wilds_duration, Wait);
    REQUIRE(slot, expanding_wilds_intro_length, Wait);
    REQUIRE(slot, exploding_wilds_intro_length, Wait);
    REQUIRE(slot, random_wilds_group_intro_length, Wait);
    REQUIRE(slot, random_wilds_symbol_interval, Wait);
    if (auto& style = slot.random_wilds_animation_style) {
        REQUIRE(*style, reveal_delay, Wait);
        REQUIRE(*style, delay_between_reveals, Wait);
    }
    if (auto& reveal = slot.transformation_options) REQUIRE(*reveal, reveal_duration, Wait);
    for (auto& [id, symbol] : slot.paytable.symbol_list) {
        // An entry can be there without a symbol; it has to be refused before the next line
        // dereferences it.
        if (!symbol) throw JsonError("symbol_list: " + id + " is empty");
        REQUIRE(*symbol, roaming_wilds_stop_time, Offset);
    }
}

#undef REQUIRE

}

void CheckPlayable(const Root& root) {
    for (auto& [name, mode] : root.game_modes) {
        auto slot = root.Definition<SlotGameDefinition>(name);
        // Modes without reels, such as wheels and pick games, are not checked at all.
        if (!slot) continue;
        try {
            CheckGrid(*slot);
            CheckMovement(*slot);
            CheckFeatures(*slot);
        } catch (const JsonError& error) {
            // The key is already in the message, so the result reads like "mode main,
            // number_of_reels: 0 is not between ...".
            throw JsonError(fmt::format("mode {}, {}", name, error.what()));
        }
    }
}

}
