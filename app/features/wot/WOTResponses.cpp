/*
 * Ties the JSON fields of both answers to their structs, and each answer to the server command
 * that it replies to. The fields are declared optional, and the receivers, such as WOTScreen, get
 * typed objects instead of text.
 */
#include "app/features/wot/WOTResponses.h"

#include "app/net/requests/ServerCommands.h"

namespace App {

JSON_FIELDS_DERIVED(WOTCollectResponse, BaseResponse, Optional("totalCoins", &WOTCollectResponse::TotalCoins),
                    Optional("minigameIds", &WOTCollectResponse::MinigameIds))
JSON_FIELDS_DERIVED(WOTCollectSpinResponse, BaseResponse, Optional("totalCoins", &WOTCollectSpinResponse::TotalCoins))

WOTCollectResponseService::WOTCollectResponseService() : BaseResponseService(ServerCommands::WOTCollect) {}
REGISTER_RESPONSE_SERVICE(WOTCollectResponseService)
RESPONSE_SERVICE(WOTCollectSpinResponseService, WOTCollectSpinResponse, ServerCommands::WOTCollectSpin)

}
