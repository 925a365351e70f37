#pragma once

#include "runtime/data/ValueType.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace KVR::SlotEngine::Client::SDF {

struct BonusPrizeChoice;

// A bonus that a game awards, or what a prize of the wheel or a pick'em game does.
struct BonusPrize {
    std::string game_type; // "freespins", "wheel", "pickem", "respins", "choices", "jackpot", ...
    std::string game_name; // the mode it plays; without one it opens no bonus
    int rounds = 0;        // grows while the bonus runs
    std::optional<int> multiplier;
    int retrigger_rounds = 0; // won by the latest game
    bool is_infinity_free_spins = false;
    std::string end_symbols_infinity_free_spins;
    std::vector<BonusPrizeChoice> choices; // one of which the player picks
};

struct BonusPrizeChoice {
    std::optional<BonusPrize> bonus_prize;
};

}
