// What the server says of the daily wheel.
#pragma once

#include "app/net/models/BaseResponse.h"

#include <optional>
#include <vector>

namespace App {

struct GetHourlyWheelResponse : BaseResponse {
    bool IsEmpty() const { return CoinSlots.empty() || GemSlots.empty(); }

    std::optional<int64_t> TimeToNextBonus; // milliseconds; none, or none left: it can be spun
    std::vector<double> GemMultipliers, CoinMultipliers;
    std::vector<double> GemSlots, CoinSlots; // prizes of the small wheel and of the big one
    int64_t MonthlyGemsTarget = 0, MonthlyGemsCollected = 0;
    int64_t UserCoinMultiplierIndex = 0, UserGemMultiplierIndex = 0;
    int64_t TimeLeftMilis = 0; // until the streak ends
};

struct SpinHourlyWheelResponse : BaseResponse {
    int64_t CashWinningSlotIndex = 0, GemWinningSlotIndex = 0;
    int64_t DailyBonus = 0, GemsReward = 0; // coins for the streak, and for the month's gems
    double TotalWin = 0;
    int64_t NewMonthlyGemsCollected = 0, NewMonthlyGemsTarget = 0, NewUserGemMultiplierIndex = 0;
    int64_t LoyaltyMultiplierIndex = 0;
    double CashReward = 0;
};

}
