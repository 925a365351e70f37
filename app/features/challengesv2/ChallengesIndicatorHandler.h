// The second version's other face: one feature indicator, which shows the focused challenge and collects it.
#pragma once

#include "app/features/challengesv2/ChallengesV2CompletionHelper.h"
#include "app/features/indicators/BaseIndicatorHandler.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/stage/Turns.h"

namespace App {

class ChallengesIndicatorHandler : public BaseIndicatorHandlerImplementation, public IIndicatorTransform {
public:
    static constexpr float MissionAssignedDurationSeconds = 3;

    explicit ChallengesIndicatorHandler(Asset<Sprite> sprite) { FeatureSprite = std::move(sprite); }
    void Initialize() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    // On its way to the player. Lists and updates do not redraw the indicator meanwhile.
    enum class Reward {
        None,
        Offered,    // by the claim button
        AllOffered, // the same for the last mission, whose popups come with it
        Asked,      // or about to be, once the machine rests
        Refused,    // the claim button is there again; the list that follows says whether it is still needed
        Flying,
        Paid // the next mission is announced
    };
    bool IsRewardUnderWay() const {
        return _reward != Reward::None && _reward != Reward::Refused && _reward != Reward::Paid;
    }

    double MinBet() const override { return CurrentState() ? CurrentState()->RequiredMinBet.value_or(0) : 0; }
    std::string MinBetText() const override;
    void OnTimeUpFinished() override;
    void HideIndicator() override;
    void ShowTooltip(float durationSeconds, std::string text, std::function<void()> onEnd = nullptr) override;
    void SetTimer(std::optional<double> seconds) override;
    void ProcessClickIdle() override;

    const ChallengesV2StatePtr& CurrentState() const { return _challengesManager->FocusedChallengeState.Value(); }
    std::string CurrentChallengeProgressText() const;
    bool IsUserBelowMinLevel() const {
        return CurrentState() && _playerProfileManager->Level.Value() < CurrentState()->MinLevel;
    }
    void Introduce(const ChallengesV2State& state);

    void OnDataReceived();
    void OnUpdateReceived();
    void UpdateChallengesState();
    void StopWaiting();
    void SetLockedStateMinLevel();
    void SetMissionAssignedState();
    void SetMissionInProgressStateWhenNotTooltip();
    void SetMissionInProgressState(float progress, const std::string& text);
    void SetCompletedState();
    void SetAllMissionsWonState();
    void OfferClaim(std::string counter);

    void ProcessClickWonAll();
    void ShowAllMissionsWonCrmPopups();
    void CollectWhenMachineIsReady();
    void RequestCollectChallenge();
    void OnCollectReceived(const ChallengeCollectResponse& answer);
    void OnCollectFailed();
    void StartFlyingCoins(const ChallengeRewardsData& rewards, const ChallengeCollectedRewardsData& collected);

    Injected<IResponseService<ChallengeCollectResponse>> _challengeCollectResponseService;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<ChallengesV2Manager> _challengesManager;
    Injected<IRequestService> _requestService;
    Injected<PreventMachineExitService> _preventMachineExitService;
    Injected<ILoadingManager> _loadingManager;
    Injected<SmartfoxConnectionState> _smartfoxConnectionState;
    Injected<Turns> _turns;
    ChallengePayout _payout;

    Owner _whileShown;
    TimerHandle _missionAssignWaitingTimerDisposable;
    SerialSubscription _waitingForTooltipDisposable, _minLevelProfileDisposable;
    AnswerWait _collecting;
    Reward _reward = Reward::None;
    ChallengesV2StatePtr _completed; // until it is paid; a fresh list may name the next one before
    std::string _previousChallengeId, _failedChallengeId;
};

}
