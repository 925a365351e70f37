/*
 * Turns the server's challenge lists and progress updates into shared state objects and offers
 * these to the slots through commands. A list replaces the stored states, except those locked for
 * an animation, and removes the ones it no longer names; an update changes the stored objects in
 * place, once the machine is ready. After Init a state watches the bet and the open machine by
 * itself. Leaving the machine empties the store.
 */
#include "app/features/challengesv2/ChallengesV2Manager.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(Lobby, ChallengesV2Manager)

void ChallengesV2State::Init(const ChallengeDataResponse::Challenge& challenge) {
    ChallengeId = challenge.ChallengeId;
    EventId = challenge.EventId;
    MinLevel = challenge.MinLevel;
    TargetProgress = challenge.ProgressTarget;
    CurrentProgress.Set(challenge.ProgressCurrent);
    Title = challenge.Title;
    Description = challenge.Description;
    SymbolName = challenge.SymbolName;
    ChallengeIconUrl = challenge.TooltipIcon; // the server names these two crosswise
    TooltipIconUrl = challenge.ChallengeIcon;

    Rewards = challenge.Rewards;
    CoinReward = Rewards.CashAmount;
    DiroIconUrl = Rewards.DiroIconUrl;
    if (Rewards.Minigames && !Rewards.Minigames->empty()) MinigameIconUrl = Rewards.Minigames->front().MinigameIconURL;
    RequiredMachineIds = challenge.Requirements.RelatedMachines;
    RequiredMinBet = challenge.Requirements.MinBet;

    ShowRewards = challenge.ShowReward;
    CRMPopupID = challenge.CRMPopupID;
    UseCollectButton = challenge.UseCollectButton;
    ShowClientRewardPopup = challenge.ShowClientRewardPopup;
    ClientRewardPopupBackgroundURL = challenge.ClientRewardPopupBackgroundURL;
    IsIndividual = challenge.IsIndividual;
    ShowPercentage = challenge.ShowPercentage;
    CompletedMissionCount = challenge.CompletedMissionCount;
    TotalMissionCount = challenge.TotalMissionCount;
    TimeLeft = challenge.TimeLeft;
    // Fixed to the clock once, so that SecondsLeft can count down without TimeLeft being changed.
    if (TimeLeft) EndDate = Saturating::FromNow<std::chrono::seconds>(*TimeLeft);

    // These come after the requirements are filled in, as the handlers read them. Without a
    // minimum bet, 0 is the bound.
    _betService->CurrentBet().Subscribe(*this,
                                        [this](double bet) { IsMinBetCorrect.Set(bet >= RequiredMinBet.value_or(0)); });
    _slotMachineManager->ActiveMachineId().Subscribe(
        *this, [this](std::optional<int64_t> machine) { IsMachineCorrect.Set(MachineCorrectPredicate(machine)); });
    IsMinBetCorrect.Merge(IsMachineCorrect).Subscribe(*this, [this] {
        IsEnabled.Set(IsMinBetCorrect.Value() && IsMachineCorrect.Value());
    });
}

bool ChallengesV2State::MachineCorrectPredicate(std::optional<int64_t> machine) const {
    // No list fits any place, even with no machine open; an empty list fits no machine.
    return !RequiredMachineIds || (machine && std::ranges::count(*RequiredMachineIds, *machine));
}

float ChallengesV2State::ProgressRatio() const {
    // With a target of 0 and no progress yet the comparison holds and nothing is divided; 30 of
    // 120 gives 0.25.
    return CurrentProgress.Value() >= TargetProgress ? 1 : float(CurrentProgress.Value() / TargetProgress);
}

std::optional<double> ChallengesV2State::SecondsLeft() const {
    if (!EndDate) return {};
    // Negative once the end has passed.
    return std::chrono::duration<double>(*EndDate - Time::UtcNow()).count();
}

void ChallengesV2Manager::Initialize() {
    _dataResponses->OnReceived().Subscribe(*this, &ChallengesV2Manager::OnDataReceived);
    _updateResponses->OnReceived().Subscribe(*this, [this](const ChallengeUpdateResponse& update) {
        DelayUntilMachineReady([this, update] { OnUpdateReceived(update); });
    });
    _slotMachineManager->MachineOpened().Subscribe(*this, &ChallengesV2Manager::BrokerStoredStates);
    // No OnStateRemoved is sent here; the slots empty themselves on the same signal.
    _slotMachineManager->IsInMachine().WhereEquals(false).Subscribe(*this, [this] {
        _alreadySentCompleted.clear();
        _states.clear();
        ClearFocusedState();
    });
}

int ChallengesV2Manager::StateCountNoIndividuals() const {
    return int(std::count_if(_states.begin(), _states.end(), [](auto& entry) { return !entry.second->IsIndividual; }));
}

void ChallengesV2Manager::OnDataReceived(const ChallengeDataResponse& list) {
    if (list.Error) return; // it says nothing of the challenges
    IsRotationLocked = false;
    ClearFocusedState();
    OnFreshStatesReceived.Execute();
    for (auto& challenge : list.Challenges) {
        const auto stored = _states.find(challenge.ChallengeId);
        // The slot still plays with the old object; a new one in the store would cut it off from
        // later updates.
        if (stored != _states.end() && stored->second->IsLockedForAnimation.Value()) continue;
        const auto state = _container->Make<ChallengesV2State>();
        state->Init(challenge);
        BrokerStateToIndicators(state);
        _states[challenge.ChallengeId] = state;
    }
    // Goes over a copy, because each removal erases from _states.
    for (auto& [id, state] : decltype(_states)(_states))
        if (!std::ranges::count(list.Challenges, id, &ChallengeData::ChallengeId)) RequestChallengeRemoval(id);
    if (!_states.empty()) SetFocusedState(_states.begin()->second);
    OnStatesSetup.Execute();
}

void ChallengesV2Manager::BrokerStoredStates() {
    IsRotationLocked = false;
    for (auto& [id, state] : _states)
        BrokerStateToIndicators(state);
}

void ChallengesV2Manager::BrokerStateToIndicators(ChallengesV2StatePtr state) {
    ChallengesV2StatesCarrier carrier{std::move(state)};
    OnBrokerNewState.Execute(&carrier);
    if (carrier.MarkedAsTaken) return;
    carrier.ValidateEventId = false;
    OnBrokerNewState.Execute(&carrier);
}

void ChallengesV2Manager::OnUpdateReceived(const ChallengeUpdateResponse& update) {
    for (auto& entry : update.Challenges) {
        const auto stored = _states.find(entry.ChallengeId);
        // A challenge whose payment has begun must not change again, for instance lose its
        // completed flag.
        if (stored == _states.end() || _alreadySentCompleted.contains(entry.ChallengeId)) continue;
        const ChallengesV2StatePtr state = stored->second;
        state->CurrentProgress.Set(std::min(state->TargetProgress, entry.ProgressCurrent));
        state->WinPopupIds = entry.WinPopupIds;
        // Set last, so that whoever hears of the completion finds the progress and the popup ids
        // of the same update.
        state->IsCompleted.Set(entry.IsCompleted.value_or(false));
    }
    OnStatesUpdated.Execute();
}

// Takes the id by value: FinishChallenge passes the one inside a state, which the erase may
// destroy. Listeners are told while the state is still stored.
void ChallengesV2Manager::RequestChallengeRemoval(std::string challengeId) {
    OnStateRemoved.Execute(challengeId);
    _states.erase(challengeId);
}

void ChallengesV2Manager::RequestListAfterExpiry(const std::string& challengeId) {
    constexpr double Pause = 30; // seconds
    // True the first time an id expires. Say A expires: the list is asked for at once. A again: in
    // 30 s, and further repeats leave that timer alone. If B then expires for the first time, the
    // timer is replaced and the request goes out at once.
    const bool isNews = _expired.insert(challengeId).second;
    if (!_requestService || (!isNews && _nextList.IsRunning())) return;
    _nextList.Stop();
    _nextList = After(*this, isNews ? 0 : Pause, [this] { _requestService->GetChallenges(); });
}

void ChallengesV2Manager::DelayUntilMachineReady(std::function<void()> job) {
    // A provider's machine is ready when it is idle; another must have finished loading and then
    // have no game running.
    if (_stateManager->GameCurrentState().Value() == GameState::ProviderMachine) {
        _stateManager->MachineCurrentState().FirstEquals(MachineState::Idle).Subscribe(*this, std::move(job));
        return;
    }
    _slotMachineManager->MachineLoadingState().FirstEquals(MachineLoadingState::Ready).Subscribe(*this, [this, job] {
        _slotMachineManager->IsGamePlaying().FirstEquals(false).Subscribe(*this, job);
    });
}

}
