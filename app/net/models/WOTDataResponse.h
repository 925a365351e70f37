// The wheel that rewards coming back every day: a cycle of 30 days, and a wheel that gains a wedge a day for a week.
#pragma once

#include "app/net/models/BaseResponse.h"

#include <cstdint>
#include <vector>

namespace App {

struct WheelOfTavrensDataResponse_Jackpot {
    double Reward = 0;
    std::string IconURL;
};

struct WheelOfTavrensDataResponse_OfferDetails {
    std::string GeneratedKey; // the server's signature, which goes back with the purchase
    std::string ProductId;
};

// Keeps the progress after missed days.
struct WheelOfTavrensDataResponse_PurchaseOffer {
    int64_t MissedDays = 0;
    float Price = 0;
    WheelOfTavrensDataResponse_OfferDetails Offer;
};

struct WheelOfTavrensDataResponse_MinigameData {
    std::string MinigameIconURL;
};

struct WheelOfTavrensDataResponse_Reward {
    std::optional<double> CashAmount;
    std::optional<int64_t> VipPoints, BlastPicks, LotteryTickets;
    std::vector<WheelOfTavrensDataResponse_MinigameData> Minigames;
};

struct WheelOfTavrensDataResponse_DailyReward {
    int DayOfWeek = 0; // 1 to 7
    WheelOfTavrensDataResponse_Reward Reward;
};

// Pictures of the gift of one day of the month.
struct WheelOfTavrensDataResponse_GiftIcons {
    int RewardDay = 0;
    std::string GiftIconURLDefault, GiftIconURLActive, GiftIconURLCollected, GiftIconURLReceived, GiftIconURLOpened;
};

struct WheelOfTavrensDataResponse_WedgeReward {
    std::optional<double> CashAmount;
    bool Jackpot = false;
    std::optional<float> Multiplier;
};

struct WheelOfTavrensDataResponse_Wedge {
    int DayOfWeek = 0; // 1 to 7
    WheelOfTavrensDataResponse_WedgeReward Reward;
};

struct WOTDataResponse : BaseResponse {
    int DayOfMonth = 0; // 1 to 30
    int DayOfWeek = 0;  // 1 to 7
    WheelOfTavrensDataResponse_Jackpot Jackpot;
    std::optional<WheelOfTavrensDataResponse_PurchaseOffer> PurchaseOffer;
    std::vector<WheelOfTavrensDataResponse_DailyReward> DailyRewards;
    std::vector<WheelOfTavrensDataResponse_GiftIcons> GiftIcons;
    std::optional<WheelOfTavrensDataResponse_Reward> MonthlyRewardReach; // only on a day that completes a gift
    std::vector<WheelOfTavrensDataResponse_Wedge> Wedges;                // today's last
    std::vector<WheelOfTavrensDataResponse_WedgeReward> WedgeDummyRewards;
    std::optional<int> ExpectedWheelWin; // the day of the wedge to stop on; none without a spin
    bool SkipToSpin = false;
    bool ForceInfoPanel = false;
};

}
