// One challenge beside the machine: a group of handlers in a container of their own, which serves one challenge after
// the other.
#pragma once

#include "app/features/challenges/ChallengePayout.h"
#include "app/features/indicators/IndicatorData.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/machine/session/IBetService.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/stage/Turns.h"

namespace App {

class ChallengeIndicatorHandler;

struct ChallengeIndicatorCommandsHandler : IIndicatorCommands {
    ChallengeIndicatorCommandsHandler() { InitializeManually.emplace(); }
};

struct ChallengeIndicatorTransformHandler : IIndicatorTransform, Owner {};

// What the indicator shows.
class ChallengeIndicatorStateHandler : public IIndicatorData, public Owner {
public:
    void Init(ChallengePtr challenge);
    void InitDisabled(ChallengePtr challenge); // the locked look
    void SetIdle();
    void SetDisabled();
    void SetInactive();
    void SetAsReadyToCollect(bool isReady);
    void UpdateProgress(bool update);
    void LoadIcon();

private:
    Injected<IImageDownloadManager> _imageDownloadManager;
    ChallengePtr _data;
};

class ChallengeIndicatorTooltipHandler : public Owner {
public:
    void ShowInitial(ChallengePtr challenge); // its title, then its least bet
    void ShowMinBetTooltip();
    void CleanUp();

private:
    void Show(std::string text, float seconds);
    Routine ShowMinBetAfterTheOther();

    Injected<ChallengeIndicatorStateHandler> _stateHandler;
    Injected<Turns> _turns;
    ChallengePtr _challengeData;
    RoutineHandle _minBetDelayDisposable; // it waits
    TimerHandle _minBetTimerDisposable;   // it shows
};

// What taps, the countdown and spins mean to the indicator.
class ChallengeIndicatorEventsHandler : public IIndicatorEvents, public IInitializable, public Owner {
public:
    void Initialize() override;
    void Init(); // the handler has a new challenge

    void OnClick() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnTimeIsUp() override;

private:
    void OpenInfo(const ChallengeData& challenge);
    void OnSpin();

    Injected<ChallengeIndicatorHandler> _handler;
    Injected<ChallengeIndicatorStateHandler> _stateHandler;
    Injected<ChallengeIndicatorTooltipHandler> _tooltipHandler;
    Injected<ChallengeIndicatorCommandsHandler> _commandsHandler;
    Injected<IStateManager> _stateManager;
    Injected<IBetService> _betService;
    Injected<IRequestService> _requestService;
    Injected<ILoadingManager> _loadingManager;
    Injected<IPopupManager> _popupManager;
    bool _minBetTooltipShown = false, _isShaken = false;
};

// Pays what the server has booked.
class ChallengesCollectionHandler : public Owner {
public:
    void Collect(const ChallengeData& challenge, const ChallengeCollectedRewardsData& collected);
    void GiveUp();

    Ref<Popup> FinalRewardPopup;

private:
    Injected<ChallengeIndicatorHandler> _handler;
    Injected<ChallengeIndicatorTransformHandler> _transformHandler;
    ChallengePayout _payout;
};

// Takes a challenge from its lock to its reward.
class ChallengeIndicatorHandler : public IInitializable, public Owner {
public:
    void Initialize() override;

    const ChallengePtr& Data() const { return _data; } // none once it is released
    bool IsCollecting() const { return _isCollecting; }
    bool IsFinished() const { return _isFinished; }
    std::optional<int64_t> SecondsLeft() const;

    void SetChallenge(const ChallengeData& challenge);
    void Refresh(const ChallengeData& listed); // a later list's word on the same challenge
    void OnUnlisted();
    void Release();

    void Check(); // whether it is ready
    void Collect();
    void MarkAsCollected();
    void CleanUp();

private:
    bool IsRunning() const { return _data && !_isFinished && _stateHandler->State != IndicatorState::Disabled; }
    bool IsMachineOpen() const;
    void StartChallenge();
    void OnProgress(const ChallengesUpdateResponse& response);
    void SetProgress(double progress);
    void ShowRewardPopup();
    void AwaitAnswer() {
        _requestingForCollection.Begin([this] { OnCollectFailed(); });
    }
    void OnCollected(const ChallengesCollectResponse& response);
    void OnCollectFailed();

    Injected<IResponseService<ChallengesUpdateResponse>> _updateResponses;
    Injected<IResponseService<ChallengesCollectResponse>> _collectResponses;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<ChallengeIndicatorStateHandler> _stateHandler;
    Injected<ChallengeIndicatorCommandsHandler> _commandsHandler;
    Injected<ChallengeIndicatorEventsHandler> _eventsHandler;
    Injected<ChallengesCollectionHandler> _collectionHandler;
    Injected<IPopupManager> _popupManager;
    Injected<IRequestService> _requestService;
    Injected<IStateManager> _stateManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ISlotMachineInterruptService> _slotMachineInterruptService;
    Injected<IPlayerProfileManager> _playerProfileManager;

    ChallengePtr _data;
    double _listedAt = 0; // game time from which its TimeLeft counts
    Owner _whileHeld;
    bool _isCollecting = false, _isFinished = false;
    bool _isPaid = false;    // its coins fly, or have landed
    bool _hasFailed = false; // a collect: the next one waits for a tap
    AnswerWait _requestingForCollection;
    TimerHandle _automaticCollect;
};

}
