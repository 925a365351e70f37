// Who the player is, and how far they have come.
#pragma once

#include "app/Runtime.h"
#include "app/net/models/ProfileResponses.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/streams/Property.h"

#include <functional>
#include <memory>

namespace App {

struct PlayerTier {
    int64_t CurrentTier = 0; // from 1
    std::string CurrentTierName;
    int64_t CurrentTierVIPPoints = 0; // at which it begins
    int64_t NextTier = 0;
    std::string NextTierName;
    int64_t NextTierVIPPoints = 0;
};

struct PlayerSegment {
    int Id = 0;
    std::string Name;
};

struct TierUpPopupSettings : PopupSettings {
    int Tier = 0; // from 0
};

class IPlayerProfileManager {
public:
    static constexpr int FacebookAvatar = -1;

    virtual ~IPlayerProfileManager() = default;

    // Once a tier while the game runs. `tier` counts from 0.
    virtual void ShowTierUpPopup(int tier, std::function<void(Popup&)> initializer = nullptr) = 0;
    // After a purchase or a reward: asks for all that it may have changed. TierCelebration sees to a higher tier.
    virtual void UpdateCurrencies() = 0;

    Property<std::string> Name, EmailAddress;
    Property<int64_t> Level; // level, tier and experience wait for the end of the spin that raised them
    Property<int64_t> VIPPoints;
    Property<std::shared_ptr<PlayerTier>> TierInfo; // none before the first profile
    Property<float> XPPercentage;                   // 0 to 1
    Property<int> Avatar;
    Property<std::string> FBImage;
    Property<int64_t> BirthdayDaysLeft{-1}; // -1: not known
    Property<std::string> BirthDate;        // year-month-day
    Property<std::string> Gender, Country;
    Property<int64_t> CreatedDays;
    Property<std::string> AdditionalEmail, FavoriteMachine;
    Property<std::vector<PlayerStat>> PlayerStats;
    Property<int64_t> HighestWin;
    std::vector<PlayerSegment> Segments;
    Property<bool> IsTester;
};

}
