// The player's profile, and how it grows.
#pragma once

#include "app/net/models/BaseResponse.h"

#include <cstdint>
#include <vector>

namespace App {

struct ProfileDataResponse_TierData {
    int64_t Id = 0;
    int64_t VipPoints = 0;
    std::string Name;
};

// Both tiers are held by value, so there is no separate state for "no next tier": a record that
// was never filled has Id 0 and an empty Name.
struct TierData {
    ProfileDataResponse_TierData Next;
    ProfileDataResponse_TierData Current;
    int64_t Vip = 0; // the player's points
};

struct ProfileDataResponse_ProfileAdditionalInfo {
    int64_t BirthdayDaysLeft = 0;
    std::string BirthDate;
    std::string Gender;
    std::string Country;
    int64_t CreatedDays = 0; // since the account was created
    std::string Email;
    std::string FavMachine;
};

// A line of the statistics panel.
struct PlayerStat {
    std::string Title;
    std::string Value;
};

struct ProfileDataResponse : BaseResponse {
    int64_t Level = 0;
    int64_t HourlyBonusTime = 0;
    // Kept optional so that "not told" differs from 0.
    std::optional<int64_t> DailyWheelTimeLeft;
    int64_t HighestWin = 0;
    int64_t HourlyBonusIndex = 0;
    int64_t XpPercentage = 0;
    int64_t StoreBonus = 0; // time left
    int AvatarId = 0;
    std::string FbImage;
    int64_t Gems = 0;
    int64_t HiB = 0;
    // The type needs its App:: prefix because the member has the same name; without it, the name
    // would change its meaning inside the class, which compilers may reject.
    std::optional<App::TierData> TierData;
    std::optional<ProfileDataResponse_ProfileAdditionalInfo> AdditionalInfo;
    std::vector<PlayerStat> StatsData;
    std::string Name;
    double Cash = 0;
    std::string Email;
    int64_t Ts = 0;
};

struct ParseXpResponse : BaseResponse {
    int64_t XPPercentage = 0;
};

struct ToggleTesterResponse : BaseResponse {
    bool IsTester = false;
};

// What one level brings.
struct LevelData {
    int64_t Level = 0;
    int64_t Coins = 0;
    int64_t Vip = 0;
    bool Hourly = false, Scratch = false, Daily = false, Store = false; // benefits that got better
    bool Popup = false;                                                 // shown by the popup, not the toaster
    std::string Machine;                                                // unlocked

    // Each bool counts as 0 or 1, so the result runs from 0 to 4: with Hourly and Store set it is
    // 2. Coins, Vip, Popup and Machine do not count.
    int TotalBenefits() const { return Hourly + Daily + Scratch + Store; }
};

struct LevelData_MinigameData {
    std::string MinigameID;
    std::string MinigameIconURL;
};

struct LevelUpResponse_UpdatedBets {
    std::vector<double> Bets;
    double RecommendedBet = 0;
};

struct LevelUpReward {
    std::string ScratchCardId;
};

// One answer can cover several levels at once, with an entry in Levels for each.
struct LevelUpResponse : BaseResponse {
    int64_t Tier = 0;
    int64_t Level = 0;
    std::vector<LevelData> Levels;
    // None means that the answer brought no new bets, which differs from a present record with an
    // empty list.
    std::optional<LevelUpResponse_UpdatedBets> UpdatedBets;
    bool IsMinigame = false;
    std::vector<LevelData_MinigameData> Minigames;
    std::optional<LevelUpReward> Reward;
};

}
