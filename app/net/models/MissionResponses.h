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

namespace ProgressType {
inline constexpr std::string_view Daily = "daily", Challenge = "challenge", ChallengeTypo = "challange";
bool IsProgressChallenge(std::string_view type); // in any letter case
}
namespace ChaserBonusProgressType {
inline constexpr std::string_view ChaserBonus = "CHASER_BONUS";
bool IsProgressChaserBonus(std::string_view type); // the same
}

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

    bool HasCondition() const { return ConditionsCount() > 0; }
    bool HasConditionExceptMinBet() const { return TimeLimit > 0 || SpinLimit > 0; }
    int ConditionsCount() const { return (TimeLimit > 0) + (MinBet > 0) + (SpinLimit > 0); }
};

struct DailyRushMissionData {
    virtual ~DailyRushMissionData() = default;

    int64_t Id = 0; // 0 or less: no mission at all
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

    bool IsLocked() const { return Status == DailyRushMissionStatus::LOCKED; }
    bool IsReadyToCollect() const { return Status == DailyRushMissionStatus::READY_TO_COLLECT; }
    bool IsInProgress() const { return Status == DailyRushMissionStatus::IN_PROGRESS; }
    bool IsCompleted() const { return Status == DailyRushMissionStatus::COMPLETED; }
    bool IsBonus() const { return BonusData.has_value(); }
    double MinBet() const { return BonusData ? BonusData->MinBet : min_bet; }
    bool SameMission(const DailyRushMissionData* other) const { return other && other->Id == Id; }
    std::string Instruction() const; // the text, with the target in it
};
using MissionPtr = std::shared_ptr<DailyRushMissionData>;

std::string WithTargetValue(std::string text, double value); // in the place of each "[target_value]", in short form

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
    int64_t GoldenRushEndLevelTime = 0; // Unix time in milliseconds, by the device's clock
    int64_t TotalLevels = 10;
    std::vector<std::shared_ptr<DailyRushMissionData>> DailyRushMissions;
    std::shared_ptr<DailyRushMissionData> BonusMission;
    std::vector<GoldRushData> GoldenRush; // the steps of the current level

    void AfterRead(JsonView json);
    bool IsEmpty() const { return DailyRushMissions.empty(); }
    bool IsFinished() const; // there are regular missions, and all are completed
    bool IsBonusMissionNullOrCompleted() const { return !BonusMission || BonusMission->IsCompleted(); }
    bool IsAllMissionsCompleted() const { return IsFinished() && IsBonusMissionNullOrCompleted(); }
    MissionPtr CurrentMission() const;
    // Of the regular missions.
    MissionPtr First(DailyRushMissionStatus status) const;
    int Count(DailyRushMissionStatus status) const;
    std::chrono::milliseconds GoldenRushTimeLeft() const;
};

struct ChaserBonusMissionData : DailyRushMissionData {
    std::string ChaserBonusId;

    bool IsChaserBonusIdValid() const;
    bool SameMission(const ChaserBonusMissionData* other) const;
};

struct ChaserBonusData {
    int64_t ChaserTimer = 0; // seconds left
    std::shared_ptr<ChaserBonusMissionData> ChaserMission;

    bool IsEmpty() const { return !ChaserMission; }
    bool IsFinished() const { return ChaserMission && ChaserMission->IsCompleted(); }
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
    bool IsSuspended = false; // the client's own: it came while the machine was on hold

    bool IsMissionCompleted() const { return Progress >= Target; }
    void Populate(const DailyMissionProgress& other); // with all that the server has said
    void Reset() { Populate({}); }
};

}
