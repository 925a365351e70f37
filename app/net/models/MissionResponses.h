// Daily missions, the ladder of levels that their points climb, and the extra mission beside them.
//
// Features change missions in place while they show progress, so these are shared.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "runtime/data/NamedEnum.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace App {

NAMED_ENUM(DailyRushMissionStatus, LOCKED, READY_TO_COLLECT, IN_PROGRESS, COMPLETED)
NAMED_ENUM(GoldRushStatus, LOCKED, IN_PROGRESS, COMPLETED)

struct AdditionalRewardsMiniGameData {
    std::string Id;
    std::string IconUrl;
};

struct AdditionalRewardsData {
    int64_t BlastPicks = 0;
    int64_t LotteryTickets = 0;
    std::optional<AdditionalRewardsMiniGameData> MiniGame;
};

// Conditions of the bonus mission; 0 means none.
struct DailyBonusMissionData {
    int64_t TimeLimit = 0; // seconds
    double MinBet = 0;
    int64_t SpinLimit = 0;
};

struct DailyRushMissionData {
    int64_t Id = 0;
    std::string Type;
    double CoinReward = 0;
    double min_bet = 0; // of regular missions
    float CurrentProgress = 0;
    float Target = 0;
    DailyRushMissionStatus Status = DailyRushMissionStatus::LOCKED;
    std::string Icon;
    std::string Text;
    int64_t GoldRushPoints = 0;
    std::optional<DailyBonusMissionData> BonusData;
    std::optional<AdditionalRewardsData> AdditionalRewards;
};

struct GoldRushData {
    int64_t Id = 0;
    double CoinReward = 0;
    int64_t PointsNeededForReward = 0;
    GoldRushStatus Status = GoldRushStatus::LOCKED;
};

struct DailyAndGoldRushData {
    int64_t Timer = 0; // seconds until the next missions
    int64_t FeatureEndTimer = 0;
    int64_t GoldenRushPoints = 0;
    int64_t GoldenRushActiveLevel = 0;
    int64_t GoldenRushActiveStep = 0;
    int64_t GoldenRushEndLevelTime = 0; // Unix time in milliseconds
    int64_t TotalLevels = 10;
    std::vector<std::shared_ptr<DailyRushMissionData>> DailyRushMissions;
    std::shared_ptr<DailyRushMissionData> BonusMission;
    std::vector<GoldRushData> GoldenRush; // the steps of the current level
};

struct ChaserBonusMissionData : DailyRushMissionData {
    std::string ChaserBonusId;
};

struct ChaserBonusData {
    int64_t ChaserTimer = 0; // seconds left
    std::shared_ptr<ChaserBonusMissionData> ChaserMission;
};

struct DailyAndGoldRushResponse : BaseResponse {
    std::shared_ptr<DailyAndGoldRushData> Data;
};

struct ChaserBonusInfoResponse : BaseResponse {
    std::shared_ptr<ChaserBonusData> Data;
};

struct DailyRushCollectResponse : BaseResponse {
    int64_t TotalGoldRushPoints = 0;
    double CoinReward = 0;
    double TotalCoins = 0;
    double GoldRushCoinReward = 0;
    int64_t GoldRushPointsReward = 0;
    std::optional<AdditionalRewardsData> AdditionalRewards;
};

struct ChaserBonusCollectResponse : DailyRushCollectResponse {};

// A push: how far a mission is.
struct DailyMissionProgress : BaseResponse {
    int64_t MissionID = 0;
    std::string MissionIDstr; // of the chaser bonus
    std::string Type;
    float Progress = 0;
    float Target = 0;
};

}
