// The services of commands that only have a model.
#include "app/net/models/AccountResponses.h"
#include "app/net/models/ContentResponses.h"
#include "app/net/models/MiniGameResponses.h"
#include "app/net/models/MissionResponses.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/models/SpinSessionResponse.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

// Each line defines a service without hooks of its own: a model that could be read is always
// published, and a failure is only logged. After the model come the command and, if wanted, the
// key under which the model finds the whole payload, as "data" and "Data" below. The service keeps
// both as views, so they must live as long as it does, as constants and literals do. A command
// belongs in one service only, because the dispatch stops at the first match. EmptyResponse is the
// model of several services, so its typed stream alone does not tell which command was answered.
RESPONSE_SERVICE(ProfileDataBaseResponseService, ProfileDataResponse, ServerCommands::GetUserProfile)
RESPONSE_SERVICE(ParseXpBaseResponseService, ParseXpResponse, ServerCommands::ParseXP)
RESPONSE_SERVICE(LevelUpResponseService, LevelUpResponse, ServerCommands::LevelUp)
RESPONSE_SERVICE(ToggleTesterResponseService, ToggleTesterResponse, ServerCommands::ToggleTesterMode)
RESPONSE_SERVICE(ProviderCheckBaseResponseService, ProviderCheckResponse, ServerCommands::ProviderCheck)
RESPONSE_SERVICE(ProviderSignUpBaseResponseService, ProviderSignUpResponse, ServerCommands::ProviderSignup)
RESPONSE_SERVICE(RateUsBonusBaseResponseService, RateUsBonusResponse, ServerCommands::GetRateUsBonus)
RESPONSE_SERVICE(UnderMaintenanceBaseResponseService, UnderMaintananceResponse, ServerCommands::UnderMaintenance)

RESPONSE_SERVICE(LeaveRoomResponseService, LeaveRoomResponse, ServerCommands::LeaveRoom)
RESPONSE_SERVICE(ChatBaseResponseService, ChatResponse, ServerCommands::ChatResponse)
RESPONSE_SERVICE(BonusWinTypeResponseService, BonusWinTypeResponse, ServerCommands::BonusWinType)

RESPONSE_SERVICE(StoreDataResponseService, StoreDataResponse, ServerCommands::GetStoreItems)
RESPONSE_SERVICE(PreparePurchaseResponseService, EmptyResponse, ServerCommands::PreparePurchase)
RESPONSE_SERVICE(SendEmailResponseService, SendEmailResponse, ServerCommands::SendPurchaseEmail)
RESPONSE_SERVICE(EconomyDataResponseService, EconomyDataResponse, ServerCommands::GetBiBucketsData)
RESPONSE_SERVICE(CollectHourlyBonusBaseResponseService, CollectHourlyBonusResponse, ServerCommands::CollectHourlyBonus)

RESPONSE_SERVICE(DailyAndGoldRushBaseResponseService, DailyAndGoldRushResponse, ServerCommands::GetDailyRushInfo)
RESPONSE_SERVICE(DailyRushCollectBaseResponseService, DailyRushCollectResponse, ServerCommands::CollectDailyRush)
RESPONSE_SERVICE(DailyMissionProgressResponseService, DailyMissionProgress, ServerCommands::DailyRushProgress)
RESPONSE_SERVICE(ChaserBonusInfoResponseService, ChaserBonusInfoResponse, ServerCommands::GetChaserBonusInfo)
RESPONSE_SERVICE(ChaserBonusCollectResponseService, ChaserBonusCollectResponse, ServerCommands::CollectChaserBonus)

RESPONSE_SERVICE(GetMiniGameDataBaseResponseService, GetMiniGameDataResponse, ServerCommands::GetMiniGameData)
RESPONSE_SERVICE(CollectMiniGameBaseResponseService, CollectMiniGameResponse, ServerCommands::CollectMiniGame)
RESPONSE_SERVICE(SendMiniGameBaseResponseService, SendMiniGameResponse, ServerCommands::SendMiniGame)
RESPONSE_SERVICE(BlastBaseResponseService, BlastResponse, ServerCommands::GetBlastData)
RESPONSE_SERVICE(BlastItemCollectBaseResponseService, BlastItemCollectResponse, ServerCommands::CollectBlastItem)
RESPONSE_SERVICE(BlastProgressBaseResponseService, BlastProgressResponse, ServerCommands::BlastProgress)
RESPONSE_SERVICE(LotteryDataBaseResponseService, LotteryInfoResponse, ServerCommands::GetLotteryInfo)
RESPONSE_SERVICE(LotteryResultsBaseResponseService, LotteryResultsResponse, ServerCommands::LotteryFinished)

RESPONSE_SERVICE(PopupsResponseService, PopupsResponse, ServerCommands::GetPopups)
RESPONSE_SERVICE(FeaturesThemesResponseService, FeaturesThemesResponse, ServerCommands::GetFeaturesThemes, "data")
RESPONSE_SERVICE(PromoBoxesBaseResponseService, PromoBoxesResponse, ServerCommands::GetPromoBoxes, "Data")

}
