/*
 * Ties the answer to the collect command to its JSON. Both fields are optional: a valid reward
 * needs no message, a refused one no reward.
 */
#include "app/features/ads/CollectAdRewardResponse.h"

#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

JSON_FIELDS_DERIVED(CollectAdRewardResponse, BaseResponse, Optional("adsRewards", &CollectAdRewardResponse::Rewards),
                    Optional("error_message", &CollectAdRewardResponse::ErrorMessage))
RESPONSE_SERVICE(AdRewardResponseService, CollectAdRewardResponse, ServerCommands::CollectAdsReward)

}
