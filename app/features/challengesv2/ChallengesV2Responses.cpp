/*
 * Maps the JSON of the list, progress and collect answers onto their structs and registers a
 * response service for each. A progress entry needs only its id and progress. Where the completed
 * flag is missing, the optional stays empty, which the carousel ranks differently from false.
 */
#include "app/features/challengesv2/ChallengesV2Responses.h"

namespace App {

namespace {

using Listed = ChallengeDataResponse::Challenge;
using Progress = ChallengeUpdateResponse::Challenge;

}

// These three come on top of the fields of ChallengeData, and an answer may leave them out.
JSON_FIELDS_DERIVED(Listed, ChallengeData, Optional("tooltipIcon", &Listed::TooltipIcon),
                    Optional("isIndividual", &Listed::IsIndividual),
                    Optional("showPercentage", &Listed::ShowPercentage))
JSON_FIELDS_DERIVED(ChallengeDataResponse, BaseResponse, Optional("challenges", &ChallengeDataResponse::Challenges))
JSON_FIELDS(Progress, Required("challengeId", &Progress::ChallengeId), Required("progress", &Progress::ProgressCurrent),
            Optional("winPopupIds", &Progress::WinPopupIds), Optional("completed", &Progress::IsCompleted),
            Optional("isHiddenChallenge", &Progress::IsHidden))
JSON_FIELDS_DERIVED(ChallengeUpdateResponse, BaseResponse,
                    Optional("challengeProgress", &ChallengeUpdateResponse::Challenges))
JSON_FIELDS_DERIVED(ChallengeCollectResponse, BaseResponse,
                    Optional("completed_challenges", &ChallengeCollectResponse::Challenges))

REGISTER_RESPONSE_SERVICE(ChallengeDataResponseService)
REGISTER_RESPONSE_SERVICE(ChallengeUpdateResponseService)
REGISTER_RESPONSE_SERVICE(ChallengeCollectResponseService)

}
