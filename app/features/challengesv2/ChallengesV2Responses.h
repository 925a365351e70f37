// What the second version reads from the commands that it shares with the first.
#pragma once

#include "app/features/challenges/ChallengeData.h"
#include "app/features/challenges/ChallengesVersion.h"
#include "app/net/requests/ServerCommands.h"

namespace App {

struct ChallengeDataResponse : BaseResponse {
    struct Challenge : ChallengeData {
        std::string TooltipIcon;
        bool IsIndividual = false; // in a slot of its own, not in the carousel
        bool ShowPercentage = false;
    };
    std::vector<Challenge> Challenges;
};

struct ChallengeUpdateResponse : BaseResponse {
    struct Challenge {
        std::string ChallengeId;
        double ProgressCurrent = 0;
        std::vector<int32_t> WinPopupIds;
        std::optional<bool> IsCompleted, IsHidden;
    };
    std::vector<Challenge> Challenges;
};

struct ChallengeCollectResponse : ChallengesCollectResponse {};

using ChallengeDataResponseService = ChallengesServiceOf<ChallengeDataResponse, ServerCommands::ChallengesGet, 2>;
using ChallengeUpdateResponseService =
    ChallengesServiceOf<ChallengeUpdateResponse, ServerCommands::ChallengesUpdate, 2>;
using ChallengeCollectResponseService =
    ChallengesServiceOf<ChallengeCollectResponse, ServerCommands::ChallengesCollect, 2>;

}
