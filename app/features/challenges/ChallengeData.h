// What the server says of challenges, in both versions: tasks for the machines, one after the other in each event.
#pragma once

#include "app/net/models/BaseResponse.h"

#include <memory>
#include <vector>

namespace App {

struct GameProductData;

struct ChallengeMiniGameRewardData {
    std::string MinigameIconURL;
};

struct ChallengeRewardsData {
    std::optional<double> CashAmount;
    std::optional<int64_t> VipPoints, BlastPicks, LotteryTickets;
    std::string DiroIconUrl;
    std::optional<std::vector<ChallengeMiniGameRewardData>> Minigames;
};

struct ChallengeRequirementsData {
    std::optional<std::vector<int64_t>> RelatedMachines; // none: any
    std::optional<double> MinBet;
};

struct ChallengeData {
    std::vector<GameProductData> GetRewards() const; // coins first
    bool IsReached() const { return ProgressCurrent >= ProgressTarget; }
    float ProgressRatio() const { return IsReached() ? 1 : float(ProgressCurrent / ProgressTarget); }
    bool IsLastOfEvent() const { return TotalMissionCount == int64_t(CompletedMissionCount) + 1; }

    std::string EventId, ChallengeId;
    std::string ChallengeIcon, Title, Description;
    int MinLevel = 0;
    ChallengeRewardsData Rewards;
    ChallengeRequirementsData Requirements;
    double ProgressTarget = 0, ProgressCurrent = 0;
    std::optional<int64_t> TimeLeft; // seconds
    bool UseCollectButton = false;   // otherwise it is collected without a tap
    bool ShowReward = false, ShowClientRewardPopup = false;
    std::optional<int32_t> CRMPopupID; // what a tap on its indicator asks for
    std::string InfoPopupBackgroundURL, ClientRewardPopupBackgroundURL;
    std::string SymbolName;
    int TotalMissionCount = 0, CompletedMissionCount = 0; // of its event
};
using ChallengePtr = std::shared_ptr<ChallengeData>;

struct ChallengeUpdateData {
    std::string ChallengeId;
    double ProgressCurrent = 0;
    bool IsCompleted = false;
};

struct ChallengeCollectedRewardsData {
    std::string DiroId, ScratchCardId;
    std::vector<std::string> MinigameIds;
};

struct ChallengeCollectData {
    std::string ChallengeId;
    ChallengeCollectedRewardsData Collected;
};

struct ChallengesResponse : BaseResponse {
    std::optional<std::vector<ChallengeData>> Challenges;
};

struct ChallengesUpdateResponse : BaseResponse {
    std::vector<ChallengeUpdateData> Challenges;
};

struct ChallengesCollectResponse : BaseResponse {
    const ChallengeCollectedRewardsData* Paid(std::string_view challengeId) const; // none: not in this answer

    std::vector<ChallengeCollectData> Challenges;
};

}
