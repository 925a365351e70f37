// The services of commands that only have a model.
#include "app/net/models/AccountResponses.h"
#include "app/net/models/ContentResponses.h"
#include "app/net/models/MiniGameResponses.h"
#include "app/net/models/MissionResponses.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/models/SpinSessionResponse.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

RESPONSE_SERVICE(ProfileDataBaseResponseService, ProfileDataResponse, "GET_USER_PROFILE")
RESPONSE_SERVICE(ParseXpBaseResponseService, ParseXpResponse, "PARSE_XP_UPDATE")
RESPONSE_SERVICE(LevelUpResponseService, LevelUpResponse, "LVL_UP")
RESPONSE_SERVICE(ToggleTesterResponseService, ToggleTesterResponse, "TOGGLE_TESTER_MODE")
RESPONSE_SERVICE(ProviderCheckBaseResponseService, ProviderCheckResponse, "PROVIDER_CHECK")
RESPONSE_SERVICE(ProviderSignUpBaseResponseService, ProviderSignUpResponse, "PROVIDER_SIGN_UP")
RESPONSE_SERVICE(RateUsBonusBaseResponseService, RateUsBonusResponse, "GET_RATE_US_BONUS")
RESPONSE_SERVICE(UnderMaintenanceBaseResponseService, UnderMaintananceResponse, "SEND_UM_STATUS")

RESPONSE_SERVICE(LeaveRoomResponseService, LeaveRoomResponse, "LEAVE_ROOM")
RESPONSE_SERVICE(ChatBaseResponseService, ChatResponse, "CHAT")
RESPONSE_SERVICE(BonusWinTypeResponseService, BonusWinTypeResponse, "BONUS_WIN_TYPE")

RESPONSE_SERVICE(StoreDataResponseService, StoreDataResponse, "GET_STORE_ITEMS")
RESPONSE_SERVICE(PreparePurchaseResponseService, EmptyResponse, "PREPARE_PURCHASE")
RESPONSE_SERVICE(SendEmailResponseService, SendEmailResponse, "SEND_PURCHASE_EMAIL")
RESPONSE_SERVICE(EconomyDataResponseService, EconomyDataResponse, "GET_BI_BUCKETS_DATA")
RESPONSE_SERVICE(CollectHourlyBonusBaseResponseService, CollectHourlyBonusResponse, "COLLECT_HOURLY_BONUS")

RESPONSE_SERVICE(DailyAndGoldRushBaseResponseService, DailyAndGoldRushResponse, "GET_DAILY_RUSH_INFO")
RESPONSE_SERVICE(DailyRushCollectBaseResponseService, DailyRushCollectResponse, "COLLECT_DAILY_RUSH")
RESPONSE_SERVICE(DailyMissionProgressResponseService, DailyMissionProgress, "CHALLENGE_PROGRESS")
RESPONSE_SERVICE(ChaserBonusInfoResponseService, ChaserBonusInfoResponse, "GET_CHASER_BONUS_INFO")
RESPONSE_SERVICE(ChaserBonusCollectResponseService, ChaserBonusCollectResponse, "COLLECT_CHASER_BONUS")

RESPONSE_SERVICE(GetMiniGameDataBaseResponseService, GetMiniGameDataResponse, "GET_MINI_GAME_DATA")
RESPONSE_SERVICE(CollectMiniGameBaseResponseService, CollectMiniGameResponse, "COLLECT_MINI_GAME")
RESPONSE_SERVICE(SendMiniGameBaseResponseService, SendMiniGameResponse, "SEND_MINI_GAME")
RESPONSE_SERVICE(BlastBaseResponseService, BlastResponse, "GET_BLAST_DATA")
RESPONSE_SERVICE(BlastItemCollectBaseResponseService, BlastItemCollectResponse, "COLLECT_BLAST_ITEM")
RESPONSE_SERVICE(BlastProgressBaseResponseService, BlastProgressResponse, "BLAST_PROGRESS")
RESPONSE_SERVICE(LotteryDataBaseResponseService, LotteryInfoResponse, "GET_LOTTERY_INFO")
RESPONSE_SERVICE(LotteryResultsBaseResponseService, LotteryResultsResponse, "LOTTERY_FINISHED")

RESPONSE_SERVICE(PopupsResponseService, PopupsResponse, "GET_POPUPS")
RESPONSE_SERVICE(FeaturesThemesResponseService, FeaturesThemesResponse, "GET_FEATURES_THEMES", "data")
RESPONSE_SERVICE(PromoBoxesBaseResponseService, PromoBoxesResponse, "GET_PROMO_BOXES", "Data")

}
