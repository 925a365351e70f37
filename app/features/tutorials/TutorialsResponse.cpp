/*
 * Maps the server's keys to the tutorials' fields and registers the service for the list; each key
 * is optional, so without b_coins, Coins stays 0 and no bonus is collected.
 */
#include "app/features/tutorials/TutorialsResponse.h"

#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

JSON_FIELDS(TutorialServerData, Optional("uuid", &TutorialServerData::Id), Optional("name", &TutorialServerData::Name),
            Optional("type", &TutorialServerData::GroupType), Optional("b_coins", &TutorialServerData::Coins))
JSON_FIELDS_DERIVED(TutorialsResponse, BaseResponse, Optional("tutorials", &TutorialsResponse::Tutorials))

RESPONSE_SERVICE(TutorialsResponseService, TutorialsResponse, ServerCommands::GetTutorials)

}
