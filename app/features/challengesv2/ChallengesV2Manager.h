// The second version's challenges during one visit to a machine: their states, which slot shows which, and which one
// is in front.
#pragma once

#include "app/features/challengesv2/ChallengesV2Responses.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/IBetService.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/core/Clock.h"
#include "runtime/data/OrderedMap.h"

#include <set>

namespace App {

class ChallengesV2State : public Owner, public std::enable_shared_from_this<ChallengesV2State> {
public:
    void Init(const ChallengeDataResponse::Challenge& challenge);
    bool MachineCorrectPredicate(std::optional<int64_t> machine) const;
    float ProgressRatio() const;
    std::optional<double> SecondsLeft() const;
    bool IsLastMission() const { return TotalMissionCount == int64_t(CompletedMissionCount) + 1; }

    std::string ChallengeId, EventId;
    int MinLevel = 0;
    double TargetProgress = 0;
    std::string ChallengeIconUrl, TooltipIconUrl;
    std::string Title, Description, SymbolName;
    ChallengeRewardsData Rewards;
    std::optional<double> CoinReward;
    std::string MinigameIconUrl, DiroIconUrl;
    std::optional<std::vector<int64_t>> RequiredMachineIds; // none: any
    std::optional<double> RequiredMinBet;
    std::optional<int64_t> TimeLeft; // seconds, as received
    std::optional<Utc> EndDate;
    bool ShowRewards = false, UseCollectButton = false, ShowClientRewardPopup = false;
    bool IsIndividual = false, ShowPercentage = false;
    std::vector<int32_t> WinPopupIds;
    std::optional<int32_t> CRMPopupID; // a tap asks for this popup, and no tooltip opens
    std::string ClientRewardPopupBackgroundURL;
    int CompletedMissionCount = 0, TotalMissionCount = 0;

    Property<double> CurrentProgress;
    Property<bool> IsMinBetCorrect, IsMachineCorrect, IsEnabled; // they follow the bet and the open machine
    Property<bool> IsCompleted;
    Property<bool> IsLockedForAnimation; // meanwhile it keeps its slot, whatever the server lists
    Command<> OnPressed;

private:
    Injected<IBetService> _betService;
    Injected<ISlotMachineManager> _slotMachineManager;
};
using ChallengesV2StatePtr = std::shared_ptr<ChallengesV2State>;

// A state on offer to the slots: first to the one that shows its event, then to any.
struct ChallengesV2StatesCarrier {
    ChallengesV2StatePtr State;
    bool ValidateEventId = true;
    bool MarkedAsTaken = false;
};

class ChallengesV2Manager : public IInitializable, public Owner {
public:
    static constexpr std::string_view ExitLock = "ChallengesV2Manager"; // held while a reward is paid

    void Initialize() override;

    int StateCount() const { return int(_states.size()); }
    int StateCountNoIndividuals() const;
    bool HasState(const std::string& challengeId) const { return _states.contains(challengeId); }

    void SetFocusedState(ChallengesV2StatePtr state) { FocusedChallengeState.Set(std::move(state)); }
    void ClearFocusedState() { SetFocusedState(nullptr); }
    void BrokerStoredStates();
    void RequestChallengeRemoval(std::string challengeId);
    // At once; after a pause when that challenge has expired before, since the answer may have it again.
    void RequestListAfterExpiry(const std::string& challengeId);
    void MarkAsSentToServer(std::string challengeId) { _alreadySentCompleted.insert(std::move(challengeId)); }
    void DelayUntilMachineReady(std::function<void()> job); // at once when it is

    Command<ChallengesV2StatesCarrier*> OnBrokerNewState;
    Command<> OnFreshStatesReceived, OnStatesSetup, OnStatesUpdated;
    Command<std::string> OnStateRemoved;
    Property<ChallengesV2StatePtr> FocusedChallengeState;
    bool IsRotationLocked = false;

private:
    void OnDataReceived(const ChallengeDataResponse& list);
    void OnUpdateReceived(const ChallengeUpdateResponse& update);
    void BrokerStateToIndicators(ChallengesV2StatePtr state);

    Injected<IResponseService<ChallengeDataResponse>> _dataResponses;
    Injected<IResponseService<ChallengeUpdateResponse>> _updateResponses;
    Injected<IRequestService> _requestService;
    Injected<Container> _container;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IStateManager> _stateManager;
    OrderedMap<std::string, ChallengesV2StatePtr> _states;
    std::set<std::string> _alreadySentCompleted, _expired;
    TimerHandle _nextList;
};

}
