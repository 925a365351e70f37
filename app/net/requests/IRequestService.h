// The one road from the app to the game server. No request waits for its answer: that comes as a response of the same
// command (app/net/responses).
//
// What has a method here is sent by it alone. Something new needs one when several features send it; what one feature
// sends, it sends itself: SendExtensionRequest with a constant of ServerCommands.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/KeyValueObject.h"

#include <optional>
#include <span>

namespace App {

class IRequestService {
public:
    virtual ~IRequestService() = default;
    virtual void SendExtensionRequest(std::string_view command, KeyValueObject parameters = {}) = 0;
    template <std::size_t N>
    void SendExtensionRequest(const char (&)[N], KeyValueObject = {}) = delete; // use its constant
    // One that set this parameter is still to be sent, or may have been lost with its connection: it is sent again.
    virtual bool IsUnheard(std::string_view /*command*/, std::string_view /*parameter*/) const { return false; }

    // --- profile and accounts
    void GetProfileData();
    void FacebookProviderCheck(std::string_view token);
    void AppleProviderCheck(std::string_view token);
    void FacebookProviderSignUp(std::string_view token); // whatever follows waits until the player is logged in anew
    void AppleProviderSignUp(std::string_view token);
    void SendUserEmail(std::string_view email);
    void SendFeedback(std::string_view text, int32_t stars, bool wentToStore);
    void SendGetLocalizationData(std::string_view language);

    // --- rooms and spins
    void SendJoinRoomExtensionRequest(int32_t machineId, std::string_view inboxMessageId = {});
    void LeaveRoom();
    void SendRoomKeepAlive();
    void SpinNewEngine(std::string_view machine, int64_t bet, std::string_view spinType, int32_t slotId,
                       std::optional<int32_t> choiceIndex = {});
    void CollectSpinBonus(std::string_view machine);
    void SendClearPlayerRecoveryRequest();
    void RequestProviderEnter(std::string_view provider, std::string_view machine = {});
    void RequestProviderExit(std::string_view provider);
    void SendGetProviderUrlRequest(std::string_view provider, std::string_view machineId = {});

    // --- missions
    void GetDailyAndGoldRush();
    void CollectDailyRushMissionReward(int64_t missionId, std::string_view type);
    void GetChaserBonus();
    void CollectChaserBonusMissionReward(std::string_view missionId);
    void GetChallenges();
    void CollectChallenge(std::string_view challengeId);

    // --- bonuses and mini games
    void GetLotteryInfo();
    void GetDailyWheelSettings();
    void GetBlastData();
    void CollectBlastItem(int32_t placeId);
    void GetMiniGameData(std::string_view miniGameId);
    void CollectMiniGame(std::string_view miniGameId);
    void SendDiroGetRequest();
    void RequestDeepLinkBonus(std::string_view linkAlias);
    void SendCollectBonus(std::string_view key);
    void SendGetScratchCardsRequest(std::optional<std::string_view> id = {});
    void SendCollectScratchCardsBonusRequest(std::string_view id);
    void SendRoyalChestsGet();
    void SendRoyalChestsActivate(std::string_view chestId);
    void SendRoyalChestsOpen(std::string_view chestId);
    void SendRoyalChestsCollect(std::string_view chestId);
    void SendRoyalChestsAccept(std::string_view chestId);
    void SendRoyalChestsSkip(std::string_view chestId);
    void SendRoyalChestsFinishTimer(std::string_view chestId);
    void SendRoyalChestsGetChestByType(int32_t type, int64_t reward, int64_t activationTime);

    // --- promotional popups, tutorials
    void GetPromoBoxes();
    void GetPopupsByIds(std::span<const int32_t> ids);
    void SendGetPopupsRequest(std::string_view trigger);
    void SendGetPopupsRequest(int32_t popupId);
    void SkipTutorial(std::string_view tutorialId);

    // --- testers
    void SendMiniGameTriggerRequest(int32_t gameId);
    void SendBlastResetRequest();
    void SendResetLastCollectedTimeRequest();
    void SendWotResetTimeRequest();
    void SendWotMissedDaysRequest(int32_t missedDays);
    void SendResetDailyRushMissionsRequest();
    void SendPlayerDumpRequest();
    void SendDeletePlayerDataRequest();
    void SendEditUserDataRequest(std::optional<int64_t> level, std::optional<int64_t> xp,
                                 std::optional<int64_t> balance);
    void SendWabWtbData(int32_t wab, int32_t wtb);
    void SendWabWtbDhData(int32_t wab, int32_t wtb, int32_t depositHabit);
    void GetEconomyData();
};

}
