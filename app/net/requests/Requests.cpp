// What each request tells the server. Optional parameters stay away rather than being empty.
#include "app/core/config/AppConfig.h"
#include "app/core/texts/RichText.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Log.h"

namespace App {

using namespace ServerCommands;

namespace {

// Starts a parameter list with its first entry, so that more can be chained with Put. The object
// is a temporary, and std::move lets the result take over its contents before it is gone.
KeyValueObject With(std::string_view key, KeyValue value) {
    return std::move(KeyValueObject().Put(key, std::move(value)));
}
void PutUnlessEmpty(KeyValueObject& parameters, std::string_view key, std::string_view text) {
    if (!text.empty()) parameters.Put(key, text);
}
// Zero stands for "not given" here, so a real 0 cannot be sent this way. Negative numbers do go
// out.
void PutUnlessZero(KeyValueObject& parameters, std::string_view key, int32_t number) {
    if (number != 0) parameters.Put(key, number);
}

// Buckets(3, 0, 0) holds wab_bucket = 3 and nothing else. Three zeros give an empty object, and
// the callers send the request even then.
KeyValueObject Buckets(int32_t wab, int32_t wtb, int32_t depositHabit) {
    KeyValueObject parameters;
    PutUnlessZero(parameters, "wab_bucket", wab);
    PutUnlessZero(parameters, "wtb_bucket", wtb);
    PutUnlessZero(parameters, "deposit_bucket", depositHabit);
    return parameters;
}

}

// Like the methods below, this ends in the virtual SendExtensionRequest, so the implementing
// service decides whether the request leaves now, waits or is repeated. The constants are string
// views, which picks that overload and not the deleted one for literals.
void IRequestService::GetProfileData() {
    SendExtensionRequest(GetUserProfile);
}
// Both providers share one command. The name of the token parameter is what tells them apart.
void IRequestService::FacebookProviderCheck(std::string_view token) {
    SendExtensionRequest(ProviderCheck, With("fb_token", token));
}
void IRequestService::AppleProviderCheck(std::string_view token) {
    SendExtensionRequest(ProviderCheck, With("apple_token", token));
}
// Once this is sent, RequestService queues what follows until the sign-up fails, the new login is
// there or 15 seconds of real time have passed. A good answer starts the 15 seconds anew, and the
// queue is sent only while the player is logged in.
void IRequestService::FacebookProviderSignUp(std::string_view token) {
    SendExtensionRequest(ProviderSignup, With("fb_token", token));
}
void IRequestService::AppleProviderSignUp(std::string_view token) {
    SendExtensionRequest(ProviderSignup, With("apple_token", token));
}
void IRequestService::SendUserEmail(std::string_view email) {
    // The qualifier is needed wherever a method shares its name with a command: inside the class
    // the plain name finds the method first. RequestService also keeps this request, and the
    // feedback below, to repeat them at the next login if no answer was heard.
    SendExtensionRequest(ServerCommands::SendUserEmail, With("email", email));
}
void IRequestService::SendFeedback(std::string_view text, int32_t stars, bool wentToStore) {
    SendExtensionRequest(ServerCommands::SendFeedback,
                         With("stars", stars).Put("wentToStore", wentToStore).Put("text", text));
}
void IRequestService::SendGetLocalizationData(std::string_view language) {
    SendExtensionRequest(GetLocalization, With("language_code", language).Put("version", AppConfig::AppVersion));
}

// The machine's number travels as "slotId". The inbox message is named only when the player comes
// from one, and an empty id leaves it out.
void IRequestService::SendJoinRoomExtensionRequest(int32_t machineId, std::string_view inboxMessageId) {
    Log::Info("Sending join room - {}", machineId);
    KeyValueObject parameters = With("slotId", machineId);
    PutUnlessEmpty(parameters, "inbox_scheduler_id", inboxMessageId);
    SendExtensionRequest(JoinRoom, std::move(parameters));
}
void IRequestService::LeaveRoom() {
    Log::Info("{}", Utils_StringHexCodes::RedBold(ServerCommands::LeaveRoom));
    SendExtensionRequest(ServerCommands::LeaveRoom);
}
// RequestService leaves this command out of its request log, so a missing log line does not mean
// that it was not sent.
void IRequestService::SendRoomKeepAlive() {
    SendExtensionRequest(RoomKeepAlive);
}
void IRequestService::SpinNewEngine(std::string_view machine, int64_t bet, std::string_view spinType, int32_t slotId,
                                    std::optional<int32_t> choiceIndex) {
    KeyValueObject parameters =
        With("bet", bet).Put("slotMachine", machine).Put("spinType", spinType).Put("slotId", slotId);
    // An index of 0 is a choice too and is sent. Only an empty optional leaves the parameter out.
    if (choiceIndex) parameters.Put("choiseIndex", *choiceIndex);
    // The level is asked first because writing the parameters as JSON text would be wasted work on
    // each spin when debug lines are off. This has to stay above the send, which moves the
    // parameters away.
    if (Log::Writes(Log::Level::Debug)) // the request's own line says the same
        Log::Write(Log::Level::Debug, "SpinNewEngine - " + parameters.ToJson().View().Write());
    SendExtensionRequest(SpinSes, std::move(parameters));
}
void IRequestService::CollectSpinBonus(std::string_view machine) {
    SendExtensionRequest(ServerCommands::CollectSpinBonus, With("machine_name", machine));
}
void IRequestService::SendClearPlayerRecoveryRequest() {
    SendExtensionRequest(ClearPlayerRecovery);
}
// Entering and leaving share one command, and "status" tells which it is. The machine is optional
// and can be named on entering only.
void IRequestService::RequestProviderEnter(std::string_view provider, std::string_view machine) {
    KeyValueObject parameters = With("provider", provider).Put("status", "ENTER");
    PutUnlessEmpty(parameters, "machine", machine);
    SendExtensionRequest(EnterExitProvider, std::move(parameters));
}
void IRequestService::RequestProviderExit(std::string_view provider) {
    SendExtensionRequest(EnterExitProvider, With("provider", provider).Put("status", "EXIT"));
}
void IRequestService::SendGetProviderUrlRequest(std::string_view provider, std::string_view machineId) {
    KeyValueObject parameters = With("provider", provider);
    PutUnlessEmpty(parameters, "provider_machine_id", machineId);
    SendExtensionRequest(GetProviderMachineUrl, std::move(parameters));
}

void IRequestService::GetDailyAndGoldRush() {
    SendExtensionRequest(GetDailyRushInfo);
}
// While the connection has no user id, RequestService holds this until the next login instead of
// sending it.
void IRequestService::CollectDailyRushMissionReward(int64_t missionId, std::string_view type) {
    SendExtensionRequest(CollectDailyRush, With("mission_id", missionId).Put("type", type));
}
void IRequestService::GetChaserBonus() {
    SendExtensionRequest(GetChaserBonusInfo);
}
// This command is not among those that RequestService holds for the next login, unlike the daily
// rush and challenge rewards.
void IRequestService::CollectChaserBonusMissionReward(std::string_view missionId) {
    SendExtensionRequest(CollectChaserBonus, With("mission_id", missionId));
}
void IRequestService::GetChallenges() {
    SendExtensionRequest(ChallengesGet);
}
// Held without a login like the daily rush reward. Equal requests are kept once: collecting "a"
// twice and "b" once while offline leaves two requests, not three.
void IRequestService::CollectChallenge(std::string_view challengeId) {
    SendExtensionRequest(ChallengesCollect, With("challengeId", challengeId));
}

void IRequestService::GetLotteryInfo() {
    SendExtensionRequest(ServerCommands::GetLotteryInfo);
}
void IRequestService::GetDailyWheelSettings() {
    SendExtensionRequest(GetHourlyWheel);
}
void IRequestService::GetBlastData() {
    SendExtensionRequest(ServerCommands::GetBlastData);
}
void IRequestService::CollectBlastItem(int32_t placeId) {
    SendExtensionRequest(ServerCommands::CollectBlastItem, With("item_place_id", placeId));
}
void IRequestService::GetMiniGameData(std::string_view miniGameId) {
    SendExtensionRequest(ServerCommands::GetMiniGameData, With("mini_game_id", miniGameId));
}
void IRequestService::CollectMiniGame(std::string_view miniGameId) {
    SendExtensionRequest(ServerCommands::CollectMiniGame, With("game_id", miniGameId));
}
void IRequestService::SendDiroGetRequest() {
    SendExtensionRequest(DiroGet);
}
// RequestService remembers this one after sending and repeats it at the next login if no answer
// came, so the player need not open the link again.
void IRequestService::RequestDeepLinkBonus(std::string_view linkAlias) {
    SendExtensionRequest(GetDeepLinkBonus, With("bonus_code", linkAlias));
}
void IRequestService::SendCollectBonus(std::string_view key) {
    SendExtensionRequest(CollectBonus, With("key", key));
}
// No id asks without a "uuid". An id that is present but empty is still sent as an empty text, so
// callers without one must pass an empty optional.
void IRequestService::SendGetScratchCardsRequest(std::optional<std::string_view> id) {
    SendExtensionRequest(GetScratchCards, id ? With("uuid", *id) : KeyValueObject());
}
void IRequestService::SendCollectScratchCardsBonusRequest(std::string_view id) {
    SendExtensionRequest(CollectScratchCardsBonus, With("uuid", id));
}
void IRequestService::SendRoyalChestsGet() {
    SendExtensionRequest(GetRoyalChestsData);
}
// The steps of a chest differ by command alone and carry the same "chest_id". Apart from the timer
// request they pass on the id unchecked.
void IRequestService::SendRoyalChestsActivate(std::string_view chestId) {
    SendExtensionRequest(ActivateRoyalChest, With("chest_id", chestId));
}
void IRequestService::SendRoyalChestsOpen(std::string_view chestId) {
    SendExtensionRequest(OpenRoyalChest, With("chest_id", chestId));
}
void IRequestService::SendRoyalChestsCollect(std::string_view chestId) {
    SendExtensionRequest(CollectRoyalChest, With("chest_id", chestId));
}
void IRequestService::SendRoyalChestsAccept(std::string_view chestId) {
    SendExtensionRequest(AcceptRoyalChest, With("chest_id", chestId));
}
void IRequestService::SendRoyalChestsSkip(std::string_view chestId) {
    SendExtensionRequest(SkipRoyalChest, With("chest_id", chestId));
}
void IRequestService::SendRoyalChestsFinishTimer(std::string_view chestId) {
    // The caller may have no active chest, which shows as an empty id. Nothing is sent then, so no
    // answer will come to wait for.
    if (chestId.empty())
        return Log::Warning("Tried to send royal chests finish timer request but there is no active chest");
    SendExtensionRequest(FinishTimerRoyalChest, With("chest_id", chestId));
}
void IRequestService::SendRoyalChestsGetChestByType(int32_t type, int64_t reward, int64_t activationTime) {
    KeyValueObject parameters = With("type", type);
    // A reward of zero or less is left out, while the time is sent whatever it is. Type 2 with
    // reward 0 and time 600 gives type = 2 and time_left = 600.
    if (reward > 0) parameters.Put("reward", reward);
    SendExtensionRequest(GetRoyalChestByType, std::move(parameters.Put("time_left", activationTime)));
}

void IRequestService::GetPromoBoxes() {
    SendExtensionRequest(ServerCommands::GetPromoBoxes);
}
// The ids are copied into a vector, so the caller's array may go away even if the request is held
// back. An empty span sends an empty list.
void IRequestService::GetPopupsByIds(std::span<const int32_t> ids) {
    SendExtensionRequest(GetPopups, With("ids", std::vector(ids.begin(), ids.end())));
}
// The three popup requests share one command, and RequestService marks the CRM manager, if there
// is one, as waiting when it sends any of them. A request still held back does not set that mark
// yet.
void IRequestService::SendGetPopupsRequest(std::string_view trigger) {
    Log::Info("SendGetPopupsRequest trigger :: {}", trigger);
    SendExtensionRequest(GetPopups, With("trigger", trigger));
}
void IRequestService::SendGetPopupsRequest(int32_t popupId) {
    Log::Info("SendGetPopupsRequest by ID :: {}", popupId);
    // The fixed trigger fills the place of a real one, and "id" names the popup.
    SendExtensionRequest(GetPopups, With("trigger", "popup_id_only").Put("id", popupId));
}
// Repeated at the next login if it was not heard, so a lost connection does not undo the skip.
void IRequestService::SkipTutorial(std::string_view tutorialId) {
    SendExtensionRequest(ServerCommands::SkipTutorial, With("uuid", tutorialId));
}

void IRequestService::SendMiniGameTriggerRequest(int32_t gameId) {
    SendExtensionRequest(MiniGameSend, With("game_id", gameId));
}
void IRequestService::SendBlastResetRequest() {
    SendExtensionRequest(BlastReset);
}
void IRequestService::SendResetLastCollectedTimeRequest() {
    SendExtensionRequest(ResetLastCollectedTime);
}
void IRequestService::SendWotResetTimeRequest() {
    SendExtensionRequest(WotResetTime);
}
// Zero days are sent as 0, not left out.
void IRequestService::SendWotMissedDaysRequest(int32_t missedDays) {
    SendExtensionRequest(WotMissedDays, With("missed_days", missedDays));
}
void IRequestService::SendResetDailyRushMissionsRequest() {
    SendExtensionRequest(ResetDailyRushMissions);
}
// The auth token is missing here on purpose of order: RequestService adds it right before sending,
// so a request that was held back carries the token of that moment. The same goes for deleting the
// player's data.
void IRequestService::SendPlayerDumpRequest() {
    SendExtensionRequest(PlayerDump);
}
void IRequestService::SendDeletePlayerDataRequest() {
    SendExtensionRequest(DeletePlayerData);
}
// Each value is sent only if it is set, and 0 counts as set. A level of 5 with the others empty
// sends level = 5 alone, and a balance of 0 does go out.
void IRequestService::SendEditUserDataRequest(std::optional<int64_t> level, std::optional<int64_t> xp,
                                              std::optional<int64_t> balance) {
    KeyValueObject parameters;
    if (level) parameters.Put("level", *level);
    if (xp) parameters.Put("xp", *xp);
    if (balance) parameters.Put("balance", *balance);
    SendExtensionRequest(EditUserData, std::move(parameters));
}
// The 0 leaves deposit_bucket out, so this sends the same as SendWabWtbDhData with a deposit habit
// of 0.
void IRequestService::SendWabWtbData(int32_t wab, int32_t wtb) {
    Log::Info("Sending WAB: {}, WTB: {} to the server", wab, wtb);
    SendExtensionRequest(ChangeBucket, Buckets(wab, wtb, 0));
}
// A zero is logged as 0 but does not reach the server, since Buckets drops it.
void IRequestService::SendWabWtbDhData(int32_t wab, int32_t wtb, int32_t depositHabit) {
    Log::Info("Sending WAB: {}, WTB: {}, Deposit Habit: {} to the server", wab, wtb, depositHabit);
    SendExtensionRequest(ChangeBucket, Buckets(wab, wtb, depositHabit));
}
void IRequestService::GetEconomyData() {
    SendExtensionRequest(GetBiBucketsData);
}

}
