// The wheel's rewards as its views read them, and how they are made of the server's data.
#pragma once

#include "app/net/models/WOTDataResponse.h"

namespace App {

inline constexpr int WOTDaysOfWeek = 7, WOTDaysOfMonth = 30;

struct WOTReward {
    static constexpr std::string_view Cash = "Cash", VIPPoint = "VIPPoint", BlastPick = "BlastPick",
                                      LotteryTicket = "LotteryTicket";
    std::string IconIdentifier; // one of those, or the key of a dynamic asset
    std::optional<double> Amount;
    bool IsCash = false;
};
using WOTRewards = std::vector<WOTReward>;

enum class WOTWedgeType { Cash, Jackpot, CashAndMultiplier };

struct WOTWedgeReward {
    WOTWedgeType WedgeType = WOTWedgeType::Cash;
    std::optional<double> Cash; // with today's multiplier in it
    std::optional<float> Multiplier;
};

struct WOTWedge {
    int DayNumber = 0;
    WOTWedgeReward Reward;
};

// Keeps the progress after missed days.
struct WOTOffer {
    int64_t MissedDays = 0;
    float Price = 0;
    std::string GeneratedKey, ProductId;
};

namespace ParseWOTRewardsResponse {
WOTRewards ParseRewards(const WheelOfTavrensDataResponse_Reward& reward);
WOTWedgeReward ParseWedgeReward(const WheelOfTavrensDataResponse_WedgeReward& reward);
}

// Keys of the pictures that come from the network. A gift is known by its day of the month.
namespace WOTDynamicAssetNames {
std::string GiftIconDefault(int day);
std::string GiftIconActive(int day);
std::string GiftIconCollected(int day);
std::string GiftIconReceived(int day);
std::string GiftIconOpened(int day);
std::string Minigame(std::string_view iconUrl);
}

}
