// Plain records about a player. The profile's own answer is ProfileDataResponse.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace App {

struct ProfileData {
    std::string Name, Email, FbImage;
    int32_t AvatarId = 0;
    int64_t Level = 0, XpPercentage = 0;
    int64_t Cash = 0, Gems = 0;
    int64_t HiW = 0, HiB = 0;
    int64_t HourlyBonusTime = 0, HourlyBonusIndex = 0, StoreBonus = 0;
    std::optional<int64_t> DailyWheelTimeLeft;
    int64_t Ts = 0;
};

// In which group of an experiment the player is.
struct PlayerAbTestGroupsResponse {
    std::string AbTest;
    int32_t AbGroup = 0;
    std::vector<int32_t> ExistingAbGroups;
};

}
