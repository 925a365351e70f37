// The services of commands that only have a model.
#include "app/net/models/AccountResponses.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/models/SpinSessionResponse.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

RESPONSE_SERVICE(ProfileDataBaseResponseService, ProfileDataResponse, "GET_USER_PROFILE")
RESPONSE_SERVICE(ParseXpBaseResponseService, ParseXpResponse, "PARSE_XP_UPDATE")
RESPONSE_SERVICE(LevelUpResponseService, LevelUpResponse, "LVL_UP")
RESPONSE_SERVICE(ProviderCheckBaseResponseService, ProviderCheckResponse, "PROVIDER_CHECK")
RESPONSE_SERVICE(ProviderSignUpBaseResponseService, ProviderSignUpResponse, "PROVIDER_SIGN_UP")
RESPONSE_SERVICE(RateUsBonusBaseResponseService, RateUsBonusResponse, "GET_RATE_US_BONUS")
RESPONSE_SERVICE(UnderMaintenanceBaseResponseService, UnderMaintananceResponse, "SEND_UM_STATUS")

RESPONSE_SERVICE(LeaveRoomResponseService, LeaveRoomResponse, "LEAVE_ROOM")
RESPONSE_SERVICE(ChatBaseResponseService, ChatResponse, "CHAT")
RESPONSE_SERVICE(BonusWinTypeResponseService, BonusWinTypeResponse, "BONUS_WIN_TYPE")

}
