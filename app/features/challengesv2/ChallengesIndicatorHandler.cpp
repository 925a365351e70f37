/*
 * Leads one indicator from a locked or running challenge through its completion to the payment of
 * its reward. News from the manager redraws it from the focused challenge, unless _reward says
 * that a reward is under way. A completed challenge is kept in _completed, is collected at once or
 * after a tap, and the request waits until the machine is ready. The answer either starts the
 * flying coins, after which the next mission is announced, or brings the claim button back for
 * another try.
 */
#include "app/features/challengesv2/ChallengesIndicatorHandler.h"

#include "app/core/log/InnerLog.h"
#include "app/core/texts/NumberExtensions.h"

namespace App {

void ChallengesIndicatorHandler::Initialize() {
    BaseIndicatorHandlerImplementation::Initialize();
    _challengesManager->OnStatesSetup.Subscribe(*this, &ChallengesIndicatorHandler::OnDataReceived);
    _challengesManager->OnStatesUpdated.Subscribe(*this, &ChallengesIndicatorHandler::OnUpdateReceived);
    _challengeCollectResponseService->OnReceived().Subscribe(*this, &ChallengesIndicatorHandler::OnCollectReceived);
    // Skip(1) passes over the state at the time of subscribing, so only a later login counts. A
    // collect that still waits then was asked before that login, and is given up as failed.
    _smartfoxConnectionState->LoginState.Skip(1).WhereEquals(LoginState::LoggedIn).Subscribe(*this, [this] {
        if (_collecting.IsRunning()) OnCollectFailed();
    });
    UpdateChallengesState(); // the first list comes before the first machine is shown
}

void ChallengesIndicatorHandler::OnEnable() {
    // Below the level the challenge is shown as locked, and neither of its cards is queued.
    if (IsUserBelowMinLevel()) return UpdateChallengesState();
    if (CurrentState()) Introduce(*CurrentState());
}

// What to do, and from which bet on it counts.
void ChallengesIndicatorHandler::Introduce(const ChallengesV2State& state) {
    _turns->ShowCard(_whileShown, "the challenge", state.ChallengeId,
                     [this, title = state.Title] { ShowTooltip(MissionAssignedDurationSeconds, title); });
    if (MinBet() <= 0) return;
    _turns->ShowCard(_whileShown, "the challenge's least bet", state.ChallengeId + ": " + MinBetText(), [this] {
        // Set even if the tooltip itself is skipped, because OnDataReceived holds back its
        // reminder of a low bet until this is true.
        _showedMinBetOnEnterThisMachine = true;
        if (!_minBetTooltipShown) ShowTooltip(MinBetTooltipDurationSeconds, MinBetTooltip());
    });
}

// _completed and _collecting stay as they are, so the answer to a request that is already out can
// still be matched.
void ChallengesIndicatorHandler::OnDisable() {
    BaseIndicatorHandlerImplementation::OnDisable();
    _reward = Reward::None;
    _isClickable = true;
    _whileShown.EndOwned();
    StopWaiting();
}

// Both waits end in the progress view, which would otherwise be drawn over a completed or hidden
// challenge.
void ChallengesIndicatorHandler::StopWaiting() {
    _missionAssignWaitingTimerDisposable.Stop();
    _waitingForTooltipDisposable.Dispose();
}

std::string ChallengesIndicatorHandler::MinBetText() const {
    return NumberExtensions::FormatWithThousandsSuffix(MinBet());
}

// Needs a focused challenge, so callers check CurrentState() first. Two of five missions give
// "2/5".
std::string ChallengesIndicatorHandler::CurrentChallengeProgressText() const {
    return fmt::format("{}/{}", CurrentState()->CompletedMissionCount, CurrentState()->TotalMissionCount);
}

void ChallengesIndicatorHandler::OnTimeUpFinished() {
    if (IsRewardUnderWay()) return; // what was won in time can still be collected
    HideIndicator();
    // Cleared before the request, so the expired challenge is no longer the current one while the
    // new list is on its way.
    _challengesManager->ClearFocusedState();
    _requestService->GetChallenges();
}

void ChallengesIndicatorHandler::HideIndicator() {
    InnerLog(*this, "ChallengesIndicatorHandler: Hide");
    BaseIndicatorHandlerImplementation::HideIndicator();
}

// A tooltip would end a lock, and take the tap that is meant for the claim button.
void ChallengesIndicatorHandler::ShowTooltip(float durationSeconds, std::string text, std::function<void()> onEnd) {
    // On this early return onEnd is dropped without being called.
    if (State == IndicatorState::Disabled || IsRewardUnderWay()) return;
    BaseIndicatorHandlerImplementation::ShowTooltip(durationSeconds, text, std::move(onEnd));
    InnerLog(*this, "ChallengesIndicatorHandler: ShowTooltip - {}", text);
}

void ChallengesIndicatorHandler::SetTimer(std::optional<double> seconds) {
    // A challenge without a time limit is logged as 0, but the base class still gets the empty
    // value.
    InnerLog(*this, "ChallengesIndicatorHandler: Set Timer - {}", seconds.value_or(0));
    BaseIndicatorHandlerImplementation::SetTimer(seconds);
}

// --- what it shows

void ChallengesIndicatorHandler::OnDataReceived() {
    if (IsRewardUnderWay())
        return InnerLog(
            *this,
            "ChallengesIndicatorHandler: Data received - not updating view: Will be updated on collect response");
    if (MinBet() > 0 && _showedMinBetOnEnterThisMachine) ShowMinBetTooltipIfBetLow();
    UpdateChallengesState();
}

void ChallengesIndicatorHandler::OnUpdateReceived() {
    if (!CurrentState()) return void(Update.Execute());
    InnerLog(*this, "ChallengesIndicatorHandler: Update received - state not null");
    if (IsRewardUnderWay())
        return InnerLog(
            *this,
            "ChallengesIndicatorHandler: Update received - not updating view: Will be updated on collect response");
    if (IsUserBelowMinLevel()) {
        InnerLog(*this, "ChallengesIndicatorHandler: Update received: user level below min");
        return UpdateChallengesState();
    }
    // While a tooltip is up this only subscribes. SetCompletedState below ends that wait through
    // StopWaiting, so the progress view cannot come late and cover the claim.
    SetMissionInProgressStateWhenNotTooltip();
    InnerLog(*this, "ChallengesIndicatorHandler: Update received - updated view");
    if (!CurrentState()->IsCompleted.Value()) return;
    InnerLog(*this, "ChallengesIndicatorHandler: Update received - challenge completed");
    SetCompletedState();
}

// Draws the focused challenge anew, and the order of the checks decides the view: no challenge
// hides the indicator, a level too low locks it, a completed challenge goes to its reward, a
// payment just made announces the next mission, and anything else shows progress. Waits left from
// the former view are ended first.
void ChallengesIndicatorHandler::UpdateChallengesState() {
    StopWaiting();
    _minLevelProfileDisposable.Dispose();
    const ChallengesV2StatePtr state = CurrentState();
    if (!state) return HideIndicator();
    IsActive = true;
    if (!state->TooltipIconUrl.empty())
        _imageDownloadManager->LoadTexture(state->TooltipIconUrl,
                                           Bound(*this,
                                                 [this, state](std::shared_ptr<Texture> icon) {
                                                     // The focus may have moved on during the download.
                                                     // This compares the objects and not their ids, so an
                                                     // icon asked for by a replaced state is dropped too.
                                                     if (state != CurrentState()) return;
                                                     FeatureTexture = std::move(icon);
                                                     // The delay of zero keeps the redraw out of the
                                                     // callback, in case the icon comes before the rest
                                                     // of this method has run.
                                                     After(*this, 0, [this] { Update.Execute(); });
                                                 }),
                                           true);
    if (IsUserBelowMinLevel()) return SetLockedStateMinLevel();
    // ShowTooltip does nothing while Disabled, so this has to be lifted before the mission can be
    // announced below.
    if (State == IndicatorState::Disabled) State = IndicatorState::Idle;
    IsCounterBackgroundDisabled = false;
    if (state->IsCompleted.Value()) return SetCompletedState();
    if (_reward != Reward::Paid) return SetMissionInProgressStateWhenNotTooltip();
    SetMissionAssignedState();
    _missionAssignWaitingTimerDisposable =
        After(*this, MissionAssignedDurationSeconds, [this] { SetMissionInProgressStateWhenNotTooltip(); });
}

// Waits for the first level that is high enough. The test reads the focused challenge at every
// change, so it follows a change of focus. With a MinLevel of 20, level 19 stays locked under "lv.
// 20" and level 20 unlocks.
void ChallengesIndicatorHandler::SetLockedStateMinLevel() {
    _minLevelProfileDisposable =
        _playerProfileManager->Level.First([this](int64_t) { return !IsUserBelowMinLevel(); }).Subscribe(*this, [this] {
            UpdateChallengesState();
        });
    BottomText = fmt::format("lv. {}", CurrentState()->MinLevel);
    SetLockedState();
}

void ChallengesIndicatorHandler::SetMissionAssignedState() {
    InnerLog(*this, "ChallengesIndicatorHandler: SetMissionAssignedState");
    // Uses up Paid, so the mission is announced once and later lists go straight to the progress
    // view.
    _reward = Reward::None;
    IsButtonActive = IsNotificationBadgeActive = false;
    _isClickable = true;
    CounterText = CurrentChallengeProgressText();
    Progress = CurrentState()->ProgressRatio();
    ShowTooltip(MissionAssignedDurationSeconds, CurrentState()->Title);
}

// Draws the progress once no tooltip is waited for. The challenge is read again at that moment,
// since it may have changed or gone during the wait.
void ChallengesIndicatorHandler::SetMissionInProgressStateWhenNotTooltip() {
    _waitingForTooltipDisposable = _isWaitingForTooltip.FirstEquals(false).Subscribe(*this, [this] {
        if (CurrentState()) SetMissionInProgressState(CurrentState()->ProgressRatio(), CurrentChallengeProgressText());
    });
}

void ChallengesIndicatorHandler::SetMissionInProgressState(float progress, const std::string& text) {
    InnerLog(*this, "ChallengesIndicatorHandler: SetMissionInProgressState - progress: {}, missionText: {}", progress,
             text);
    const ChallengesV2State& state = *CurrentState();
    // Another challenge may shake the indicator and show its least bet again in the same machine
    // session. The first challenge after the start has no predecessor and leaves the flags alone.
    if (!_previousChallengeId.empty() && _previousChallengeId != state.ChallengeId)
        _shookThisMachineSession = _minBetTooltipShown = false;
    _previousChallengeId = state.ChallengeId;
    State = IndicatorState::Idle;
    BottomText.clear();
    SetTimer(state.SecondsLeft());
    Progress = progress;
    CounterText = text;
    // This also ends Refused: once the challenge shows as unfinished, the claim button goes away.
    _reward = Reward::None;
    _isClickable = true;
    IsButtonActive = IsNotificationBadgeActive = false;
    Update.Execute();
}

// Needs a focused challenge, and keeps it in _completed for all the steps that follow. The last
// mission waits for a tap, as does one with UseCollectButton or one whose collect has failed; the
// others are collected without a tap.
void ChallengesIndicatorHandler::SetCompletedState() {
    StopWaiting();
    _reward = Reward::Offered;
    _completed = CurrentState();
    if (State == IndicatorState::Tooltip) ForceIdle.Execute();
    State = IndicatorState::Idle; // a tap on the claim button counts while the tooltip still goes
    if (_completed->IsLastMission()) {
        InnerLog(*this, "ChallengesIndicatorHandler: SetCompletedState - All Won");
        return SetAllMissionsWonState();
    }
    InnerLog(*this, "ChallengesIndicatorHandler: SetCompletedState - NOT All Won");
    // Without the test for the failed id, the list fetched after a failure would start the same
    // collect again, which could fail and fetch again without end.
    if (_completed->UseCollectButton || _completed->ChallengeId == _failedChallengeId) return OfferClaim("");
    IsButtonActive = false;
    Progress = 1;
    Update.Execute();
    CollectWhenMachineIsReady();
}

void ChallengesIndicatorHandler::SetAllMissionsWonState() {
    if (auto& url = _completed->ClientRewardPopupBackgroundURL; !url.empty())
        _imageDownloadManager->LoadTexture(url, [](auto) {});
    // Replaces Offered, so that the tap goes through ProcessClickWonAll and requests the win
    // popups before the collect.
    _reward = Reward::AllOffered;
    // Uses the total twice, so five missions read "5/5" whatever the completed count says.
    OfferClaim(fmt::format("{0}/{0}", _completed->TotalMissionCount));
}

// The text comes by value because OnCollectFailed passes CounterText itself, which is then
// assigned from the copy.
void ChallengesIndicatorHandler::OfferClaim(std::string counter) {
    BottomText.clear();
    CounterText = std::move(counter);
    Progress = 1;
    IsButtonActive = IsNotificationBadgeActive = _isClickable = true;
    Update.Execute();
}

// --- its reward

void ChallengesIndicatorHandler::ProcessClickIdle() {
    // A retry after Refused goes straight to the collect, without requesting the win popups again.
    if (_reward == Reward::Offered || _reward == Reward::Refused) return CollectWhenMachineIsReady();
    if (_reward == Reward::AllOffered) {
        InnerLog(*this, "IndicatorHandler: Click: WonAll");
        return ProcessClickWonAll();
    }
    // The claim button stays active after its tap until the answer comes, so a second tap ends
    // here instead of opening the info popup.
    if (IsButtonActive || !CurrentState()) return;
    if (!CurrentState()->CRMPopupID)
        return InnerLog(*this, "ChallengesIndicatorHandler: OnClick - Idle - no info popup configured");
    _loadingManager->DisplayCrownLoading("ChallengesIndicatorHandler OnClick (Idle)");
    _requestService->SendGetPopupsRequest(*CurrentState()->CRMPopupID);
}

// This indicator has no popup for rewards, so it pays them all itself.
void ChallengesIndicatorHandler::ProcessClickWonAll() {
    _isClickable = false;
    if (_completed->ShowClientRewardPopup)
        InnerLog(*this, "ChallengesIndicatorHandler: ObClick - WonAll - ShowClientRewardPopup");
    else
        InnerLog(*this, "ChallengesIndicatorHandler: OnClick - WonAll - don't show client popup");
    ShowAllMissionsWonCrmPopups();
    CollectWhenMachineIsReady();
}

void ChallengesIndicatorHandler::ShowAllMissionsWonCrmPopups() {
    for (int32_t popup : _completed->WinPopupIds)
        _requestService->SendGetPopupsRequest(popup);
}

void ChallengesIndicatorHandler::CollectWhenMachineIsReady() {
    // Set before the delay, so that lists and updates that come while the machine is still busy
    // leave the view alone.
    _reward = Reward::Asked;
    _challengesManager->DelayUntilMachineReady(Bound(*this, &ChallengesIndicatorHandler::RequestCollectChallenge));
}

void ChallengesIndicatorHandler::RequestCollectChallenge() {
    // The delayed call may come when the challenge has been paid already, or while another request
    // is out.
    if (!_completed || _collecting.IsRunning()) return;
    // The wait begins before the request is sent, so an answer or a new login finds it running.
    _collecting.Begin([this] { OnCollectFailed(); });
    _requestService->CollectChallenge(_completed->ChallengeId);
    InnerLog(*this, "ChallengesIndicatorHandler: RequestCollectChallenge - requested collect");
}

// An answer that pays _completed counts even if the wait has ended, so a late one after a failure
// still pays. Any other answer is a failure while a collect is awaited, and is ignored otherwise.
void ChallengesIndicatorHandler::OnCollectReceived(const ChallengeCollectResponse& answer) {
    if (const auto* collected = _completed ? answer.Paid(_completed->ChallengeId) : nullptr) {
        // Emptied at once, so that neither a second answer nor a delayed request can act on the
        // same challenge.
        const ChallengesV2StatePtr paid = std::exchange(_completed, nullptr);
        _collecting.End();
        _reward = Reward::Flying;
        IsButtonActive = IsNotificationBadgeActive = false;
        Update.Execute();
        _challengesManager->MarkAsSentToServer(paid->ChallengeId);
        // A newer list may already have put the next challenge in focus, and that one must stay.
        if (CurrentState() && CurrentState()->ChallengeId == paid->ChallengeId) _challengesManager->ClearFocusedState();
        StartFlyingCoins(paid->Rewards, *collected);
    } else if (_collecting.IsRunning()) {
        OnCollectFailed();
    }
}

// Relies on _completed being set while _collecting runs: the wait begins only with a challenge,
// and OnCollectReceived ends it when it takes the challenge out.
void ChallengesIndicatorHandler::OnCollectFailed() {
    _collecting.End();
    _failedChallengeId = _completed->ChallengeId;
    _reward = Reward::Refused;
    OfferClaim(CounterText);
    _payout.FetchAgain();
}

void ChallengesIndicatorHandler::StartFlyingCoins(const ChallengeRewardsData& rewards,
                                                  const ChallengeCollectedRewardsData& collected) {
    // The player is kept in the machine until the callback below releases the same lock.
    _preventMachineExitService->Lock(ChallengesV2Manager::ExitLock, true);
    _payout.Pay(rewards, collected, Position)
        .WithCallback(*this,
                      [this] {
                          // OnDisable may have reset the reward while the coins flew. In that case
                          // the next mission is not announced, and the update shows it as it
                          // stands.
                          if (_reward == Reward::Flying) _reward = Reward::Paid;
                          UpdateChallengesState();
                          _preventMachineExitService->Lock(ChallengesV2Manager::ExitLock, false);
                      })
        .Show();
}

}
