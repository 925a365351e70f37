/*
 * Runs the indicator of one challenge: its look, its tooltips, the events that reach it and the
 * collecting of its reward. SetChallenge keeps a copy and StartChallenge follows once the player's
 * level suffices; progress then goes through SetProgress to Check, which lets the reward wait for
 * a tap or collects it. Collect goes through a popup or waits for the slot engine to be idle,
 * OnCollected starts the payout and MarkAsCollected ends the challenge. Delayed callbacks remember
 * the challenge's shared pointer and compare it with the one now held, so that they do not touch a
 * successor.
 */
#include "app/features/challenges/ChallengeIndicatorHandlers.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/challenges/ChallengePopupSettings.h"
#include "runtime/core/Clock.h"

namespace App {

namespace {

using enum IndicatorState;

constexpr float TitleSeconds = 3, MinBetSeconds = 2, BetweenTooltips = 0.3f, ShakeSeconds = 2, TimesUpSeconds = 3;
constexpr double PlainBetsBelow = 100;

}

// --- what it shows

void ChallengeIndicatorStateHandler::Init(ChallengePtr challenge) {
    _data = std::move(challenge);
    IsActive = true;
    CounterText = fmt::format("{}/{}", _data->CompletedMissionCount, _data->TotalMissionCount);
    // Timer is an int, so the seconds are limited to its range; a time already past becomes 0.
    if (_data->TimeLeft) Timer = int(std::clamp<int64_t>(*_data->TimeLeft, 0, INT32_MAX));
    // With 5 missions in the event and 4 completed, this is the fifth and last one.
    IsGrandPrize = _data->IsLastOfEvent();
    LoadIcon();
    // Executes Update, which announces the fields set above as well, so it stays at the end.
    UpdateProgress(true);
}

void ChallengeIndicatorStateHandler::InitDisabled(ChallengePtr challenge) {
    _data = std::move(challenge);
    BottomText = fmt::format("lv. {}", _data->MinLevel);
    IsActive = true;
    LoadIcon();
    // Comes last because it ends in Update, when the level text has to be in place.
    SetDisabled();
}

void ChallengeIndicatorStateHandler::SetIdle() {
    State = Idle;
    Update.Execute();
}

void ChallengeIndicatorStateHandler::SetDisabled() {
    Timer = 0;
    Progress = 0;
    State = Disabled;
    CounterText.clear();
    SetAsReadyToCollect(false);
}

void ChallengeIndicatorStateHandler::SetInactive() {
    IsActive = false;
    SetAsReadyToCollect(false);
}

// Button and badge change together here; only OnTimeIsUp lights the badge alone.
void ChallengeIndicatorStateHandler::SetAsReadyToCollect(bool isReady) {
    IsButtonActive = IsNotificationBadgeActive = isReady;
    Update.Execute();
}

void ChallengeIndicatorStateHandler::UpdateProgress(bool update) {
    Progress = _data->ProgressRatio();
    if (update) Update.Execute();
}

void ChallengeIndicatorStateHandler::LoadIcon() {
    if (_data->ChallengeIcon.empty()) return FeatureTexture.reset();
    _imageDownloadManager->LoadTexture(_data->ChallengeIcon,
                                       Bound(*this,
                                             [this, of = _data](std::shared_ptr<Texture> icon) {
                                                 // The download may end after another challenge has
                                                 // come. The captured pointer also keeps the old data
                                                 // alive, so a new challenge cannot get the same
                                                 // address and pass for it.
                                                 if (of != _data) return;
                                                 FeatureTexture = std::move(icon);
                                                 Update.Execute();
                                             }),
                                       true);
}

// --- its tooltips

void ChallengeIndicatorTooltipHandler::ShowInitial(ChallengePtr challenge) {
    _challengeData = std::move(challenge);
    if (_stateHandler->State == Disabled) return; // it tells of itself once it is unlocked
    _turns->ShowCard(*this, "the event " + _challengeData->EventId, _challengeData->ChallengeId, [this] {
        if (_stateHandler->IsButtonActive) return; // it can be claimed by now
        _stateHandler->ResetTooltipTimer = true;
        Show(_challengeData->Title, TitleSeconds);
        // The title has just set the state to Tooltip, so this call only queues the minimum bet
        // behind it.
        ShowMinBetTooltip();
    });
}

void ChallengeIndicatorTooltipHandler::ShowMinBetTooltip() {
    if (_stateHandler->IsButtonActive || _stateHandler->State == Disabled || _minBetTimerDisposable.IsRunning()) return;
    const double minBet = _challengeData ? _challengeData->Requirements.MinBet.value_or(0) : 0;
    if (minBet <= 0) return;
    // Ends an earlier wait, so that no two routines wait to show the same tooltip.
    _minBetDelayDisposable.Stop();
    if (_stateHandler->State == Tooltip) {
        _minBetDelayDisposable = StartRoutine(*this, ShowMinBetAfterTheOther());
        return;
    }
    _stateHandler->ResetTooltipTimer = false;
    Show("Min. Bet " + NumberExtensions::FormatWithThousandsSuffix(minBet, PlainBetsBelow), MinBetSeconds);
    // Does nothing when it ends; only its IsRunning matters, which keeps the tooltip from being
    // shown again during these 2 seconds.
    _minBetTimerDisposable = After(*this, MinBetSeconds, [] {});
}

Routine ChallengeIndicatorTooltipHandler::ShowMinBetAfterTheOther() {
    co_await Until([this] { return _stateHandler->State != Tooltip; });
    co_await Seconds(BetweenTooltips);
    // Lets go of its own handle first, since ShowMinBetTooltip stops whatever this handle holds,
    // and that would be the routine now running. If another tooltip came up during the pause, that
    // call queues a new wait.
    _minBetDelayDisposable = {};
    ShowMinBetTooltip();
}

void ChallengeIndicatorTooltipHandler::Show(std::string text, float seconds) {
    _stateHandler->TooltipText = std::move(text);
    _stateHandler->TooltipShowingDuration = seconds;
    _stateHandler->State = Tooltip;
    _stateHandler->Update.Execute();
}

void ChallengeIndicatorTooltipHandler::CleanUp() {
    _minBetDelayDisposable.Stop();
    _minBetTimerDisposable.Stop();
}

// --- what happens to it

void ChallengeIndicatorEventsHandler::Initialize() {
    _stateManager->MachineCurrentState().Skip(1).WhereEquals(MachineState::Playing).Subscribe(*this, [this] {
        OnSpin();
    });
}

void ChallengeIndicatorEventsHandler::Init() {
    // While the indicator is disabled nothing is shown; OnEnable makes up for it.
    if (_stateHandler->IsEnabled) _tooltipHandler->ShowInitial(_handler->Data());
}

void ChallengeIndicatorEventsHandler::OnClick() {
    if (!_handler->Data() || _stateHandler->State == Disabled) return;
    // Read before ForceIdle, which may change the state. A tap on a tooltip closes it and also
    // collects if the reward is ready, but does not open the info popup.
    const bool showsTooltip = _stateHandler->State == Tooltip;
    if (showsTooltip) _commandsHandler->ForceIdle.Execute();
    if (_stateHandler->IsButtonActive)
        _handler->Collect();
    else if (!showsTooltip && !_handler->IsCollecting())
        OpenInfo(*_handler->Data());
}

void ChallengeIndicatorEventsHandler::OpenInfo(const ChallengeData& challenge) {
    if (challenge.CRMPopupID) {
        _loadingManager->DisplayCrownLoading("ChallengesIndicatorHandler OnClick (Idle)");
        return _requestService->SendGetPopupsRequest(*challenge.CRMPopupID);
    }
    const auto settings = std::make_shared<ChallengePopupSettings>(challenge);
    // The copied TimeLeft dates from when the list came, so the popup gets what is left now.
    settings->Data.TimeLeft = _handler->SecondsLeft();
    _popupManager->ShowOnce("ChallengeInfoPopup", settings);
}

void ChallengeIndicatorEventsHandler::OnEnable() {
    if (!_handler->Data()) return;
    _handler->Check();
    _tooltipHandler->ShowInitial(_handler->Data());
}

void ChallengeIndicatorEventsHandler::OnDisable() {
    _handler->CleanUp();
    _tooltipHandler->CleanUp();
    // Lets the tooltip and the shake come again when the indicator is next enabled.
    _minBetTooltipShown = _isShaken = false;
}

void ChallengeIndicatorEventsHandler::OnTimeIsUp() {
    if (!_handler->Data()) return;
    _stateHandler->IsNotificationBadgeActive = true;
    _stateHandler->Update.Execute();
    // For 3 seconds the ended challenge stays in view with its badge. Then it is released and a
    // new list requested, unless another challenge has taken its place or a collect is under way.
    After(*this, TimesUpSeconds, [this, ended = _handler->Data()] {
        if (_handler->Data() != ended || _handler->IsCollecting()) return; // its collect brings the next list
        _requestService->GetChallenges();
        _handler->Release();
    });
}

void ChallengeIndicatorEventsHandler::OnSpin() {
    if (!_handler->Data() || _stateHandler->State == Disabled) return;
    if (_betService->CurrentBet().Value() >= _handler->Data()->Requirements.MinBet.value_or(0)) {
        // A sufficient bet arms the tooltip again, but not the shake. With a minimum of 5, spins
        // at 2, 2, 6 and 2 ask for the tooltip at the first and the fourth, and shake only at the
        // first.
        _minBetTooltipShown = false;
    } else if (!_minBetTooltipShown && !_stateHandler->IsButtonActive) {
        _tooltipHandler->ShowMinBetTooltip();
        if (!std::exchange(_isShaken, true)) _commandsHandler->Shake.Execute(ShakeSeconds);
        _minBetTooltipShown = true;
    }
}

// --- its reward

void ChallengesCollectionHandler::Collect(const ChallengeData& challenge,
                                          const ChallengeCollectedRewardsData& collected) {
    // The reward flies from the popup if one is open, otherwise from the indicator.
    const Vec3 origin = FinalRewardPopup ? FinalRewardPopup->Object().Position() : _transformHandler->Position;
    _payout.Pay(challenge.Rewards, collected, origin)
        .WithCoinsPanel(bool(FinalRewardPopup))
        .WithCallback(*this,
                      [this] {
                          _handler->MarkAsCollected();
                          if (FinalRewardPopup) FinalRewardPopup->Hide();
                      })
        .Show();
}

void ChallengesCollectionHandler::GiveUp() {
    if (FinalRewardPopup) FinalRewardPopup->Hide();
    _payout.FetchAgain();
}

// --- the challenge

void ChallengeIndicatorHandler::Initialize() {
    _updateResponses->OnReceived().Subscribe(*this, &ChallengeIndicatorHandler::OnProgress);
    _collectResponses->OnReceived().Subscribe(*this, &ChallengeIndicatorHandler::OnCollected);
    // A new login while a collect waits means that its answer is not counted on any more, so the
    // player gets the button back.
    _connectionState->LoginState.Skip(1).WhereEquals(LoginState::LoggedIn).Subscribe(*this, [this] {
        if (_requestingForCollection.IsRunning()) OnCollectFailed();
    });
    After(*this, 0, [this] { _commandsHandler->InitializeManually->Execute(); });
}

// Needs a challenge to be held. Listed with 600 seconds and asked 45.9 seconds later, it gives
// 555, as the fraction is cut off; empty means no time limit.
std::optional<int64_t> ChallengeIndicatorHandler::SecondsLeft() const {
    if (!_data->TimeLeft) return {};
    return Saturating::Difference(*_data->TimeLeft, int64_t(Time::RealNow() - _listedAt));
}

void ChallengeIndicatorHandler::SetChallenge(const ChallengeData& challenge) {
    // Subscriptions and waits of the former challenge end before its data is replaced, or they
    // would act on the new one.
    _whileHeld.EndOwned();
    _requestingForCollection.End();
    // A new object each time, even for the same id, so callbacks of the former one fail their
    // pointer check.
    _data = std::make_shared<ChallengeData>(challenge);
    _listedAt = Time::RealNow();
    _isFinished = _isPaid = _hasFailed = false;
    if (_playerProfileManager->Level.Value() < challenge.MinLevel) _stateHandler->InitDisabled(_data);
    // Locked or not, the start comes from here: the first level that is high enough runs
    // StartChallenge, once. Tied to _whileHeld, it ends with the challenge.
    _playerProfileManager->Level.First([least = challenge.MinLevel](int64_t level) { return level >= least; })
        .Subscribe(_whileHeld, [this] { StartChallenge(); });
}

void ChallengeIndicatorHandler::StartChallenge() {
    _stateHandler->BottomText.clear();
    // The locked state has to go first, because ShowInitial shows nothing while it lasts.
    if (_stateHandler->State == Disabled) _stateHandler->SetIdle();
    // Takes off the time spent locked. SecondsLeft counts from _listedAt, so that is moved only
    // afterwards; in the other order the time would be lost.
    _data->TimeLeft = SecondsLeft();
    _listedAt = Time::RealNow();
    _eventsHandler->Init();
    _stateHandler->Init(_data);
    Check();
}

// Keeps the object and changes only its time and progress, so callbacks already under way still
// recognize their challenge.
void ChallengeIndicatorHandler::Refresh(const ChallengeData& listed) {
    _data->TimeLeft = listed.TimeLeft;
    _listedAt = Time::RealNow();
    if (!IsRunning()) return;
    _stateHandler->ResetTooltipTimer = false;
    _stateHandler->Init(_data);
    // During a spin the listed progress is left out, so the bar does not run ahead of the reels.
    if (_stateManager->MachineCurrentState().Value() == MachineState::Idle) SetProgress(listed.ProgressCurrent);
}

// A locked one has no countdown to end it, one whose collect got no answer was paid after all, and nobody misses one
// that is out of sight. Others run until their time is up.
void ChallengeIndicatorHandler::OnUnlisted() {
    if (!_isCollecting && (_stateHandler->State == Disabled || _hasFailed || !_stateHandler->IsEnabled)) Release();
}

void ChallengeIndicatorHandler::Release() {
    // Asked before End below, after which there would be no running request to tell of.
    if (_requestingForCollection.IsRunning()) _collectionHandler->GiveUp(); // its popup waits for the answer too
    _whileHeld.EndOwned();
    _requestingForCollection.End();
    _data.reset();
    _isCollecting = false;
    _isFinished = true;
    _stateHandler->SetInactive();
}

void ChallengeIndicatorHandler::OnProgress(const ChallengesUpdateResponse& response) {
    if (!IsRunning()) return;
    const auto update = std::ranges::find(response.Challenges, _data->ChallengeId, &ChallengeUpdateData::ChallengeId);
    if (update == response.Challenges.end() || update->ProgressCurrent == _data->ProgressCurrent) return;
    // Waits for the reels, so that the bar does not move before the player sees the result; by
    // then another challenge may be held.
    _slotMachineInterruptService->RunEventWhenSlotEngineIdle(
        "A challenge's progress",
        Bound(*this,
              [this, of = _data, progress = update->ProgressCurrent] {
                  if (of == _data) SetProgress(progress);
              }),
        [] { return true; }, false);
}

void ChallengeIndicatorHandler::SetProgress(double progress) {
    // Progress of 12 towards a target of 10 is kept as 10.
    _data->ProgressCurrent = std::min(progress, _data->ProgressTarget);
    _stateHandler->ResetTooltipTimer = false; // or each spin would keep its tooltip longer
    _stateHandler->UpdateProgress(true);
    Check();
}

bool ChallengeIndicatorHandler::IsMachineOpen() const {
    return _stateHandler->IsEnabled && (_slotMachineManager->HasMachineFullyFinishedLoading().Value() ||
                                        _stateManager->GameCurrentState().Value() == GameState::ProviderMachine);
}

// Decides what follows from the present progress. Short of the target the button is off; at the
// target it comes on if a tap is wanted or a collect has failed, and otherwise the reward is
// collected, now or as soon as a machine is open.
void ChallengeIndicatorHandler::Check() {
    if (!IsRunning() || _isPaid) return;
    if (!_data->IsReached()) return _stateHandler->SetAsReadyToCollect(false);
    if (_data->UseCollectButton || _hasFailed) return _stateHandler->SetAsReadyToCollect(true);
    if (IsMachineOpen()) return Collect();
    // Check can run many times before a machine opens; only the latest wait is kept.
    _automaticCollect.Stop();
    _automaticCollect = When(
        _whileHeld, [this] { return IsMachineOpen(); }, [this] { Collect(); });
}

void ChallengeIndicatorHandler::Collect() {
    // The exchange marks the collect as begun, so a second tap or Check returns here. A paid
    // challenge returns before the mark is touched.
    if (_isPaid || std::exchange(_isCollecting, true)) return;
    if (_data->ShowClientRewardPopup) return ShowRewardPopup();
    _slotMachineInterruptService->RunEventWhenSlotEngineIdle(
        "A challenge's reward",
        Bound(*this,
              [this] {
                  // CleanUp or Release may have called the collect off while it waited for the
                  // engine.
                  if (!_isCollecting) return;
                  _requestService->CollectChallenge(_data->ChallengeId);
                  AwaitAnswer();
              }),
        [self = Ref<ChallengeIndicatorHandler>(this)] { return !self || !self->_isCollecting; }, false);
}

void ChallengeIndicatorHandler::ShowRewardPopup() {
    const auto settings = std::make_shared<ChallengePopupSettings>(*_data);
    settings->OnLoaded = Bound(*this, [this](Popup& popup) { _collectionHandler->FinalRewardPopup = &popup; });
    settings->OnCollectRequested = Bound(*this, &ChallengeIndicatorHandler::AwaitAnswer);
    settings->OnHide = Bound(*this, [this, of = _data] {
        _collectionHandler->FinalRewardPopup = nullptr;
        // Hiding the popup without a claim gives the button back, so that the reward can still be
        // taken. With a request running or the reward paid, the outcome is settled elsewhere.
        if (of != _data || _isPaid || _requestingForCollection.IsRunning()) return;
        _isCollecting = false;
        _stateHandler->SetAsReadyToCollect(true);
    });
    _popupManager->ShowPopup("ChallengesFinalRewardPopup", settings);
}

// An answer that comes late pays too.
void ChallengeIndicatorHandler::OnCollected(const ChallengesCollectResponse& response) {
    if (!IsRunning() || _isPaid) return;
    if (const auto* collected = response.Paid(_data->ChallengeId)) {
        _requestingForCollection.End();
        // Both are set because a late answer can arrive after a failure or CleanUp has cleared
        // _isCollecting. From here on Check and Collect return at once, so the reward is not paid
        // twice.
        _isPaid = _isCollecting = true;
        _stateHandler->SetAsReadyToCollect(false);
        _collectionHandler->Collect(*_data, *collected);
    } else if (_requestingForCollection.IsRunning()) {
        // Counts as a failure only while an answer is awaited; otherwise the response concerns
        // another challenge.
        OnCollectFailed();
    }
}

void ChallengeIndicatorHandler::OnCollectFailed() {
    _requestingForCollection.End();
    _isCollecting = false;
    // Set before Check, which then offers the button even for a challenge that collects by itself.
    // Without it Check would start the next collect at once, and again after each failure.
    _hasFailed = true;
    _collectionHandler->GiveUp();
    Check();
}

void ChallengeIndicatorHandler::MarkAsCollected() {
    if (!_isPaid) return; // another challenge has come meanwhile
    _isCollecting = false;
    _isFinished = true;
    _stateHandler->SetAsReadyToCollect(false);
}

void ChallengeIndicatorHandler::CleanUp() {
    // Calls off a collect still waiting for the engine. A request already sent is left running,
    // and its answer still pays.
    _isCollecting = false;
}

}
