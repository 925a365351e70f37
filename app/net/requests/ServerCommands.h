// Every command that the game server and the app know, by name.
#pragma once

#include <string_view>

namespace App::ServerCommands {

// The text is what travels, and it can differ from the constant's name: SendFeedback is sent as
// "RATE" and DailyRushProgress is "CHALLENGE_PROGRESS", so search logs by the text. Requests and
// their answers are matched by it too, as when RequestService forgets a kept request once a
// message with the same command arrives. Two constants with equal texts would therefore count as
// one command. All are part of one declaration, so a new one goes before the closing semicolon,
// and being string views they fit SendExtensionRequest, which refuses bare literals.
inline constexpr std::string_view
    ZoneLogin = "ZONE_LOGIN",
    GetUserProfile = "GET_USER_PROFILE", GetDailyRushInfo = "GET_DAILY_RUSH_INFO",
    CollectDailyRush = "COLLECT_DAILY_RUSH", GetChaserBonusInfo = "GET_CHASER_BONUS_INFO",
    CollectChaserBonus = "COLLECT_CHASER_BONUS", ProviderCheck = "PROVIDER_CHECK", ProviderSignup = "PROVIDER_SIGN_UP",
    GetLotteryInfo = "GET_LOTTERY_INFO", LotteryFinished = "LOTTERY_FINISHED", GetHourlyWheel = "GET_HOURLY_WHEEL",
    SpinHourlyWheel = "SPIN_HOURLY_WHEEL", LevelUp = "LVL_UP", GetPromoBoxes = "GET_PROMO_BOXES", SpinSes = "SES_SPIN",
    CollectSpinBonus = "COLLECT_SPIN_BONUS", BonusWinType = "BONUS_WIN_TYPE", CollectStoreBonus = "COLLECT_STORE_BONUS",
    JoinRoom = "JOIN_ROOM", LeaveRoom = "LEAVE_ROOM", RoomEnterExit = "ENTER_EXIT", RoomSpin = "PLAYER_SPIN",
    RoomStatus = "ROOM_STATUS", GetBlastData = "GET_BLAST_DATA", CollectBlastItem = "COLLECT_BLAST_ITEM",
    BlastProgress = "BLAST_PROGRESS", ParseXP = "PARSE_XP_UPDATE", CollectHourlyBonus = "COLLECT_HOURLY_BONUS",
    GetRateUsBonus = "GET_RATE_US_BONUS", ChatResponse = "CHAT", UnderMaintenance = "SEND_UM_STATUS",
    GetMiniGameData = "GET_MINI_GAME_DATA", SendMiniGame = "SEND_MINI_GAME", CollectMiniGame = "COLLECT_MINI_GAME",
    RestrictedRegion = "RESTRICTED_REGION", GetPopups = "GET_POPUPS", WOTCollect = "COLLECT_WOT",
    WOTCollectSpin = "COLLECT_WOT_SPIN", WOTGet = "GET_WOT_DATA", WOTReset = "WOT_RESET",
    CollectScratchCards = "COLLECT_SCRATCH_CARDS", GetScratchCards = "GET_SCRATCH_CARDS",
    CollectScratchCardsBonus = "COLLECT_SCRATCH_CARDS_BONUS", KickToLobby = "KICK_TO_LOBBY",
    WarnInactiveUser = "WARN_INACTIVE_USER", CollectBonus = "COLLECT_BONUS", PreparePurchase = "PREPARE_PURCHASE",
    GetStoreItems = "GET_STORE_ITEMS", SendPurchaseEmail = "SEND_PURCHASE_EMAIL", GetLocalization = "GET_LOCALIZATION",
    BiEvent = "BI_ACTION_EVENT", ChallengesGet = "GET_CHALLENGES_V2_DATA", ChallengesUpdate = "UPDATE_CHALLENGES_V2",
    ChallengesCollect = "COLLECT_CHALLENGES_V2", GetFeaturesThemes = "GET_FEATURES_THEMES",
    CollectAdsReward = "COLLECT_ADS_REWARD", DeletePlayerData = "DELETE_PLAYER_DATA", DiroGet = "GET_DIRO_BONUS",
    DiroCollect = "COLLECT_DIRO_BONUS_ITEM", DiroCashOut = "CASH_OUT_DIRO_BONUS",
    GetRoyalChestsData = "GET_ROYAL_CHESTS_DATA", ActivateRoyalChest = "ACTIVATE_ROYAL_CHEST",
    OpenRoyalChest = "OPEN_ROYAL_CHEST", CollectRoyalChest = "COLLECT_ROYAL_CHEST",
    AcceptRoyalChest = "ACCEPT_ROYAL_CHEST", SkipRoyalChest = "SKIP_ROYAL_CHEST",
    UpdateCustomParam = "UPDATE_CUSTOM_PARAM", VerifyPurchasing = "VERIFY_PURCHASING",
    GetInAppProducts = "GET_IN_APP_PRODUCTS", ClearPlayerRecovery = "CLEAR_PLAYER_RECOVERY",
    GetLeaderboardData = "GET_LEADERBOARD_DATA", GetLeaderboardSummary = "GET_LEADERBOARD_SUMMARY",
    ClaimLeaderboardPrize = "CLAIM_LEADERBOARD_PRIZE", LeaderboardsNotifyChange = "LEADERBOARDS_NOTIFY_CHANGE",
    LeaderboardKeepPlaying = "LEADERBOARD_KEEP_PLAYING", GetInboxMessages = "GET_INBOX_MESSAGES",
    AddInboxMessage = "ADD_INBOX_MESSAGE", RemoveInboxMessage = "REMOVE_INBOX_MESSAGE",
    ViewInboxMessage = "VIEW_INBOX_MESSAGES", CloseInboxMessage = "CLOSE_INBOX_MESSAGES",
    ClaimInboxMessages = "CLAIM_INBOX_MESSAGES", GetProviderMachineUrl = "GET_PROVIDERS_MACHINE_URL",
    EnterExitProvider = "ENTER_EXIT_PROVIDER", ProviderUpdatedProperties = "PROVIDER_UPDATED_PROPERTIES",
    DailyRushProgress = "CHALLENGE_PROGRESS", UpdateProviderBalance = "UPDATE_BALANCE_PROVIDER",
    GetTutorials = "GET_TUTORIALS", SkipTutorial = "SKIP_TUTORIAL", ResetChaserBonus = "RESET_CHASER_BONUS",
    MiniGameSend = "MINI_GAME_SEND", BlastReset = "BLAST_RESET", ResetLastCollectedTime = "RESET_LAST_COLLECTED_TIME",
    WotResetTime = "WOT_RESET_TIME", WotMissedDays = "WOT_MISSED_DAYS",
    ResetDailyRushMissions = "RESET_DAILY_RUSH_MISSIONS", PlayerDump = "PLAYER_DUMP",
    FinishTimerRoyalChest = "FINISH_CHEST_TIMER", GetRoyalChestByType = "GET_ROYAL_CHEST_BY_TYPE",
    EditUserData = "EDIT_USER_DATA", ToggleTesterMode = "TOGGLE_TESTER_MODE", ResetGoldenRush = "RESET_GOLDEN_RUSH",
    SimulateLeaderboard = "SIMULATE_LEADERBOARD", FinishLeaderboard = "FINISH_LEADERBOARD",
    ChangeBucket = "CHANGE_BUCKET", GetBiBucketsData = "GET_BI_BUCKETS_DATA", RoomKeepAlive = "ROOM_KEEP_ALIVE",
    GetDeepLinkBonus = "GET_DEEP_LINK_BONUS", SendFeedback = "RATE", EditProfile = "EDIT_PROFILE",
    SendUserEmail = "SEND_USER_EMAIL", UpdateUserPreferences = "UPDATE_USER_PREFERENCES",
    DeleteUserAccount = "DELETE_USER_ACCOUNT";

}
