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

}
