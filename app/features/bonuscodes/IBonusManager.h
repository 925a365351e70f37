// Bonuses that wait for the lobby: a code from a link or a notification, and one that the player missed.
#pragma once

#include "app/Runtime.h"

#include <cstdint>
#include <optional>
#include <string>

namespace App {

class IBonusManager {
public:
    virtual ~IBonusManager() = default;

    struct MissedBonus {
        std::string Key;
        std::optional<double> Value;
        int64_t PopupId = 0;
        bool IsAskedFor = false; // by a letter that the player has opened
    };
    virtual const std::optional<MissedBonus>& Missed() const = 0;
    virtual const std::string& FreshBonusKey() const = 0; // empty: none

    virtual void SetBonusAvailable(std::string code) = 0;
    virtual void SetBonus(MissedBonus bonus) = 0;
    virtual void ClearMissedBonus() = 0;
    virtual void RequestBonus() = 0;    // the missed one first
    virtual void RequestLateCode() = 0; // the fresh one, if the first lobby has asked before it came
};

}
