// The definitions of modes that are not played on reels: the bonus wheel, and the games in which the player picks.
// Milliseconds and degrees.
#pragma once

#include "engine/core/definition/SlotDefinition.h"
#include "engine/core/result/BonusPrize.h"

namespace KVR::SlotEngine::Client::SDF {

struct PrizePool {
    int weight = 0;
    std::string winning_sound;
    int coin_pay = 0; // printed on the wheel
    std::optional<BonusPrize> bonus_prize;
    std::string winning_image;
    std::string winning_text_image;
    std::vector<std::string> sets; // that a found prize counts toward
};

// What is absent is the wheel's own setting.
struct WheelGameDefinition : GameDefinition {
    std::optional<bool> spin_clockwise;
    std::optional<int> spin_speed;
    std::optional<float> windback_degrees;
    std::optional<int> windback_duration;
    std::optional<int> acceleration_degrees;
    std::optional<int> acceleration_duration;
    std::optional<int> deceleration_degrees;
    std::optional<int> spin_start_delay;
    std::optional<int> spin_min_duration;
    std::optional<int> spin_max_duration;
    std::optional<int> duration_after_coin_count;
    std::optional<int> display_coins_duration;
    std::vector<PrizePool> prize_pool; // in the wheel's order
};

// Prizes of a kind: finding `count` of them pays.
struct PickemSet {
    int count = 0;
    std::string winning_sound;
};

NAMED_ENUM(PickEmMultiplierMode, FollowingPrizes, RoundEnd, NextRound)
NAMED_ENUM(MultiplierMode, Multiply, Add, Maximum)

struct MatchPickemGameDefinition : GameDefinition {
    std::vector<PrizePool> prize_pool; // results count them from 1
    OrderedMap<std::string, PickemSet> set_prize_table;
    PickEmMultiplierMode multiplier_usage_mode = PickEmMultiplierMode::FollowingPrizes;
    MultiplierMode multiplier_combine_mode = MultiplierMode::Multiply;
    int reveal_fade_duration = 0;
    int win_all_reveal_start = 0;
    int win_all_reveal_fade_duration = 0;
    int win_all_reveal_spacing = 0;
    int win_all_reveal_end = 0;
    int losing_reveal_start = 0;
    int losing_reveal_fade_duration = 0;
    int losing_reveal_end = 0;
};

}
