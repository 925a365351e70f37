// The coin store, and coins that the server gives now and then.
#pragma once

#include "app/net/models/BaseResponse.h"

#include <cstdint>
#include <vector>

namespace App {

struct StoreDataResponse_Offer {
    int64_t BadgeIndex = 0;
    double CoinsValue = 0;
    double Price = 0;
    std::string Signature; // the server's, which goes back with the purchase
    int64_t VipPoints = 0;
    std::string ProductID; // in the platform's store
};

// What a watched ad pays.
struct Rewards {
    int64_t Coins = 0;
    int64_t VipPoints = 0;
    int64_t BlastPicks = 0;
    int64_t LotteryTickets = 0;
    int64_t MiniGameConfigId = 0;
};

struct StoreDataResponse : BaseResponse {
    std::string CustomBackgroundUrl;
    int64_t BonusTimeLeft = 0;
    std::optional<double> CoinBonus;
    std::vector<StoreDataResponse_Offer> StoreItems;
    bool IsAdsAvailable = false;
    std::optional<Rewards> AdsReward;
};

struct StoreBonusCollectResponse : BaseResponse {
    int64_t TimeLeft = 0; // until the next one
    double TotalCoins = 0;
    double CoinBonus = 0;
};

struct SendEmailResponse : BaseResponse {
    bool Success = false;
};

struct EconomyDataResponse_Buckets {
    int Wab = 0, Wtb = 0, Dh = 0;
};

struct EconomyDataResponse_EconomyStats {
    double Wab = 0, Wtb = 0, Dh = 0;
};

struct EconomyDataResponse : BaseResponse {
    EconomyDataResponse_Buckets Buckets;
    EconomyDataResponse_EconomyStats EconomyStats;
};

struct CollectBonusResponse : BaseResponse {
    bool Success = false;
    std::optional<double> Balance;
    double BonusCoins = 0;
};

struct CollectHourlyBonusResponse : BaseResponse {
    int64_t HourlyBonusCollectedAmount = 0;
    int64_t HourlyBonusCountdown = 0;
    int64_t HourlyBonusIndex = 0;
};

}
