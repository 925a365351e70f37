/*
 * Shows the current mission beside a machine as a progress bar, with a side banner that opens for
 * a while to explain it. The controller calls Init for a mission, InitEmpty for a grayed-out
 * countdown to the next ones, and UpdateProgress after spins. Whether a reward can be claimed is
 * worked out in IsClaimable, which steers the banner's buttons, the jumping and the sounds. The
 * bonus indicator adds limits on bet, spins and time, and asks the server for fresh data when the
 * spins or the time run out.
 */
#include "app/features/dailyrush/machine/DailyRushIndicator.h"

#include "app/core/texts/NumberTexts.h"
#include "app/features/dailyrush/machine/DailyRushController.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

namespace {

using enum DailyRushMissionStatus;

constexpr double ExpandDelay = 0.1, CollapseSoundDelay = 0.5; // seconds
constexpr float ClaimVolume = 0.3f, EmptyShade = 0.5f, FlashAmount = 0.7f;
constexpr int LoweredVolume = -25; // decibels
constexpr Color OnHoldTint{0.4f, 0.4f, 0.4f};

}

// --- the banner

EXPOSE(DailyRushSideBanner, Component, _indicator, _bannerAnim, _largeBannerInstructions, _machineLogoImage,
       _claimButton, _dailyRushButton, _completedButton, duration, _collapseAudioClip, _expandAudioClip,
       _claimButtonAudioClip, OnClaimClick, Close)
ANIMATION_NEEDS(DailyRushSideBanner, "_bannerAnim", Trigger("Activate"), Trigger("Deactivate"),
                State("DailyRushSideBanner_Active"), State("DailyRushSideBanner_Activate"))

void DailyRushSideBanner::Init(MissionPtr mission) {
    // The mission must not be null, as its instruction is read at once.
    CurrentDailyMission = std::move(mission);
    _largeBannerInstructions->SetText(CurrentDailyMission->Instruction());
}

void DailyRushSideBanner::Open() {
    if (!CurrentDailyMission || CurrentDailyMission->Id <= 0) return;
    ChooseButton();
    SetButtonsInteractable(true);
    // Ends the timers of an earlier opening, or its pending Close would cut this one short.
    _whileOpen.EndOwned();
    // Counted from this call, not from the end of the expansion: with a duration of 4 the banner
    // closes after 8 seconds.
    After(_whileOpen, 2 * duration, [this] { Close(); });
    After(_whileOpen, ExpandDelay, [this] {
        _audioManager->PlayOneShot(_expandAudioClip);
        // A banner that is already open gets no second trigger; opening it again just prolongs its
        // stay.
        if (!IsOpen()) _bannerAnim->SetTrigger("Activate");
    });
}

void DailyRushSideBanner::ChooseButton() {
    // The conditions exclude one another, so at most one of the three buttons is visible.
    const bool isClaimable = _indicator->IsClaimable(), areAllDone = _indicator->Controller().IsAllMissionsCompleted();
    _claimButton->Object().SetActive(isClaimable && !areAllDone);
    _dailyRushButton->Object().SetActive(!isClaimable && !areAllDone);
    _completedButton->Object().SetActive(!isClaimable && areAllDone);
}

// Counts the opening animation as open, so that Close also works halfway through it.
bool DailyRushSideBanner::IsOpen() const {
    return _bannerAnim->IsCurrentState("DailyRushSideBanner_Active") ||
           _bannerAnim->IsCurrentState("DailyRushSideBanner_Activate");
}

void DailyRushSideBanner::Close() {
    // Timers and buttons are dealt with before the check below, so a banner that has not begun to
    // expand is kept from opening later.
    _whileOpen.EndOwned();
    SetButtonsInteractable(false);
    if (!Object().IsActiveInHierarchy() || !IsOpen()) return;
    _bannerAnim->SetTrigger("Deactivate");
    // Owned by the banner and not by _whileOpen, so opening it again does not silence the
    // collapse.
    After(*this, CollapseSoundDelay, [this] { _audioManager->PlayOneShot(_collapseAudioClip); });
}

void DailyRushSideBanner::OnClaimClick() {
    _audioManager->PlayOneShot(_claimButtonAudioClip, ClaimVolume);
    // During a hold the click is heard but does nothing else, and the banner stays open.
    if (_indicator->Controller().IsOnHold) return;
    _indicator->OnClaimDone();
    _indicator->Controller().OnClaimClick();
    Close();
}

void DailyRushSideBanner::SetButtonsInteractable(bool on) {
    for (auto& button : {_claimButton, _dailyRushButton, _completedButton})
        button->SetInteractable(on);
}

// --- the indicator

EXPOSE(DailyRushIndicator, MissionProgressView, _myAnim, _sideBanner, _progressBarBg, _missionsIndicator,
       _missionsIndicatorDisplay, _claimAnim, _animatedIcon, _useSimplifiedJump, _jumpInterval, _jumpAnimIndicator,
       _jumpAnimProgress, _claimButtonImage, _innerClaimButtonImage, _jumpButtonMaterial, _swipeAnimationDuration,
       _progressBarBecomingClaim, _progressBarCompleted, OnClaimClick, OnIndicatorClick, PlayFlashAnimation)
OPTIONAL_REFERENCES(DailyRushIndicator, _animatedIcon)
ANIMATION_NEEDS(DailyRushIndicator, "_myAnim", Parameter("IsActive"), State("IsActive"))
ANIMATION_NEEDS(DailyRushIndicator, "_claimAnim", Parameter("IsClaimable"))
ANIMATION_NEEDS(DailyRushIndicator, "_jumpAnimIndicator", Trigger("Jump"))
ANIMATION_NEEDS(DailyRushIndicator, "_jumpAnimProgress", Trigger("Jump"), Trigger("JumpFast"))

DailyRushIndicator::DailyRushIndicator() = default;
DailyRushIndicator::~DailyRushIndicator() = default;

void DailyRushIndicator::Awake() {
    // The indicator has to sit below a DailyRushController in the scene, since nearly everything
    // here asks it for state.
    _controller = Object().GetInParents<DailyRushController>();
}

void DailyRushIndicator::Init(MissionPtr mission, bool isFirstTime) {
    // Compared before the current mission is replaced, as is the status kept below, which later
    // tells whether the mission has only just become claimable.
    const bool isNew = !mission->SameMission(_currentDailyMission.get());
    if (_currentDailyMission) _previousStatus = _currentDailyMission->Status;
    _currentDailyMission = mission;
    CurrentDailyMissionProgress.Reset(); // the data is newer
    _sideBanner->Init(mission);
    LoadLogo(_sideBanner->Logo(), *mission);
    // Stops a running bar animation, which would otherwise overwrite the value drawn next.
    BaseInit(true);
    DisplayCurrentProgress(mission->CurrentProgress, mission->Target);
    RefreshClaimableMissionsIndication();
    // The banner is announced for the first mission or a different one, not each time the same
    // mission is refreshed.
    if (Object().IsActiveInHierarchy() && (isFirstTime || isNew)) TellOf("what to do");
}

void DailyRushIndicator::InitEmpty(Utc newMissionsTime) {
    _newMissionsTime = newMissionsTime;
    // No time still ahead gives this value, so the next Update writes the countdown even if the
    // same number was shown before.
    _shownSeconds = -1;
    // Cleared before the refresh below, so that IsClaimable answers no and the claim animation
    // ends.
    _currentDailyMission = nullptr;
    _sideBanner->Close();
    BaseInit(false);
    RefreshClaimableMissionsIndication();
}

void DailyRushIndicator::BaseInit(bool active) {
    StopProgress();
    // True for the grayed-out state as well, because that is still on screen. Only Deactivate sets
    // it to false.
    _myAnim->SetBool("IsActive", true);
    const float shade = active ? 1 : EmptyShade;
    const Color tint{shade, shade, shade};
    if (_animatedIcon) _animatedIcon->SetColor(tint);
    if (auto* motion = _animatedIcon ? _animatedIcon->Get<AnimationPlayer>() : nullptr) motion->SetEnabled(active);
    _progressBarBg->SetColor(tint);
    _progressDisplay->SetColor(tint);
    _missionsIndicator->SetActive(false);
    // Lets Update write the countdown into the text that otherwise shows the percentage.
    _grayedOut = !active;
    _progressBarTransform->SetActive(active);
}

// Needs a current mission, whose id goes into the text, as in "2: what to do". The banner opens
// when the turns call back, which need not be at once.
void DailyRushIndicator::TellOf(std::string_view what) {
    _turns->ShowCard(_whileShown, "the daily rush", fmt::format("{}: {}", _currentDailyMission->Id, what),
                     [this] { _sideBanner->Open(); });
}

void DailyRushIndicator::Deactivate() {
    _myAnim->SetBool("IsActive", false);
    OnClaimDone();
    _sideBanner->Close();
}

void DailyRushIndicator::OnDisable() {
    // Deactivate touches the animator and the banner, so it is left out while the object is being
    // destroyed.
    if (!IsDestroying()) Deactivate();
    StopProgress();
    _whileShown.EndOwned();
    _currentDailyMission = nullptr;
}

void DailyRushIndicator::OnClaimClick() {
    Controller().OnClaimClick();
}

void DailyRushIndicator::UpdateProgress(const DailyMissionProgress& progress) {
    // Stored before the bar moves, so IsClaimable can already say yes while the bar is still on
    // its way.
    CurrentDailyMissionProgress.Populate(progress);
    MoveProgressTo(progress.Progress, progress.Target);
}

std::string DailyRushIndicator::ProgressText(float progress, float target) const {
    // The indicator shows a share instead of the two numbers: 3 of 15 reads 20%.
    return MissionTexts::Percent(progress, target);
}

void DailyRushIndicator::OnProgressReached(float progress, float target) {
    if (progress >= target) PlayOverMachine(_progressBarCompleted);
}

// Besides the status from the data, completed progress from a spin counts too, so the reward can
// be claimed before newer data arrives.
bool DailyRushIndicator::IsClaimable() const {
    if (!_currentDailyMission) return false;
    return _currentDailyMission->IsCompleted() || _currentDailyMission->IsReadyToCollect() ||
           (CurrentDailyMissionProgress.MissionID > 0 && CurrentDailyMissionProgress.IsMissionCompleted());
}

void DailyRushIndicator::RefreshClaimableMissionsIndication() {
    const int ready = Controller().CountClaimableMissions();
    _missionsIndicatorDisplay->SetText(std::to_string(ready));
    _missionsIndicator->SetActive(ready > 0);
    _claimAnim->SetBool("IsClaimable", IsClaimable());
    _sideBanner->ChooseButton();
    // The next claimable mission then waits a full interval before its first jump.
    if (!IsClaimable()) return void(_jumpTimeStamp = 0);
    // The exchange remembers the new status, so the sound plays on the change to claimable and not
    // again on later refreshes.
    if (std::exchange(_previousStatus, READY_TO_COLLECT) != READY_TO_COLLECT)
        PlayOverMachine(_progressBarBecomingClaim);
    // The controller counts claimable missions by status, so the mission is marked here without
    // waiting for the server. A completed one keeps its status.
    if (const MissionPtr& mission = Controller().CurrentDailyMission; mission && !mission->IsCompleted())
        mission->Status = READY_TO_COLLECT;
}

void DailyRushIndicator::PlayOverMachine(const Asset<SoundClip>& sound) {
    if (!sound) return;
    // The machine is turned down for as long as the clip lasts, so that it can be heard.
    _slotEngineController->Sound.LowerAudiosVolume(float(sound->Length()), LoweredVolume, 0);
    _audioManager->PlayOneShot(sound);
}

void DailyRushIndicator::Update() {
    const bool isOnHold = Controller().IsOnHold;
    // Time adds up only while the reward is claimable and no round is on hold. A hold pauses the
    // count: with an interval of 4 seconds, 3 before it and 1 after it make a jump.
    if (IsClaimable() && !isOnHold && (_jumpTimeStamp += Time::Delta()) >= _jumpInterval) Jump();
    _claimButtonImage->SetColor(isOnHold ? OnHoldTint : Color::White());
    _innerClaimButtonImage->SetActive(!isOnHold);
    if (!_grayedOut) return;
    // Rounded up, so 0.2 seconds left still reads as one second. The text is rebuilt only when the
    // whole second changes, not every frame.
    const int64_t left = std::chrono::ceil<std::chrono::seconds>(_newMissionsTime - Time::UtcNow()).count();
    if (std::exchange(_shownSeconds, left) != left)
        _progressDisplay->SetText(Utils_TimeFormatting::ToDaytime(double(left)));
}

void DailyRushIndicator::Jump() {
    _jumpTimeStamp = 0;
    if (!_useSimplifiedJump) _jumpAnimIndicator->SetTrigger("Jump");
    _jumpAnimProgress->SetTrigger(_useSimplifiedJump ? "JumpFast" : "Jump");
    PlayFlashAnimation();
}

void DailyRushIndicator::PlayFlashAnimation() {
    _claimButtonImage->SetEffect(_jumpButtonMaterial);
    // The effect fades from 0.7 to nothing, and only then is the normal one put back, so the
    // switch is not seen.
    Tween::Value(*this, FlashAmount, 0, _swipeAnimationDuration, [this](float amount) {
        _claimButtonImage->SetEffectAmount(amount);
    }).OnComplete([this] { _claimButtonImage->SetEffect(Effect::Normal); });
}

// --- of the bonus mission

EXPOSE(DailyRushBonusIndicator, DailyRushIndicator, _conditionPanel, _raiseBetPanel, _conditionText, _minBetText,
       _grayscaleImages, _grayscaleMaterial, _timerCounter)

void DailyRushBonusIndicator::OnEnable() {
    // The value held on subscribing is skipped, so a spin already running when the indicator
    // appears is not counted.
    _slotMachineManager->IsGamePlaying().Skip(1).WhereEquals(true).Subscribe(_whileShown, [this] { SpinStarted(); });
    // An outside game tells its bet only once the round runs.
    auto& round = _providersManager->MachineState;
    round.WhereEquals(ProviderMachineState::Running).Subscribe(_whileShown, [this, &round] {
        // Running arms a single wait for the next Idle, so such a round is counted when it ends,
        // with its bet known.
        round.FirstEquals(ProviderMachineState::Idle).Subscribe(_whileShown, [this] { SpinStarted(); });
    });
}

void DailyRushBonusIndicator::OnDisable() {
    // The base clears the mission first; DropCondition copes with that, since SetIndicatorActive
    // checks for a mission.
    DailyRushIndicator::OnDisable();
    if (!IsDestroying()) DropCondition();
}

void DailyRushBonusIndicator::Init(MissionPtr mission, bool isFirstTime) {
    if (!mission->IsBonus()) return;
    DailyRushIndicator::Init(mission, isFirstTime);
    // Without a least bet, the subscription of an earlier mission must go, or it would go on
    // judging bets. This also hides the condition panel, so it has to come before the next line.
    if (mission->BonusData->MinBet <= 0) DropCondition();
    _conditionPanel->SetActive(mission->BonusData->HasConditionExceptMinBet());
    if (mission->BonusData->HasCondition()) InitCondition(*mission->BonusData);
}

void DailyRushBonusIndicator::InitEmpty(Utc newMissionsTime) {
    DailyRushIndicator::InitEmpty(newMissionsTime);
    DropCondition();
}

void DailyRushBonusIndicator::InitCondition(const DailyBonusMissionData& limits) {
    // The countdown of an earlier mission would otherwise keep writing its time into the condition
    // text.
    _timerCounter->StopTimer();
    if (limits.SpinLimit > 0) SetSpinLimitText(limits.SpinLimit);
    if (limits.TimeLimit > 0) SetupTimeCondition(*_timerCounter, *_conditionText, limits.TimeLimit);
    if (limits.MinBet <= 0) return;
    _minBetText->SetText(MissionTexts::MinBet(limits.MinBet));
    _bets = _betService->CurrentBet().Subscribe(*this, &DailyRushBonusIndicator::UpdateBetState);
}

void DailyRushBonusIndicator::DropCondition() {
    _bets.Dispose();
    _timerCounter->StopTimer();
    SetIndicatorActive(true);
    _conditionPanel->SetActive(false);
}

void DailyRushBonusIndicator::UpdateBetState(double bet) {
    // With a least bet of 100, a bet of 50 grays the indicator out, unless the reward is already
    // claimable: then the bet no longer matters.
    if (_currentDailyMission && _currentDailyMission->BonusData)
        return SetIndicatorActive(bet >= _currentDailyMission->MinBet() || IsClaimable());
    Log::Warning("DailyRushBonusIndicator: UpdateBetState failed because _currentDailyMission == null: {}, "
                 "_currentDailyMission.BonusData == null: {}",
                 !_currentDailyMission, true);
}

void DailyRushBonusIndicator::SetIndicatorActive(bool active) {
    for (auto& image : _grayscaleImages)
        image->SetEffect(active ? Effect::Normal : _grayscaleMaterial);
    // Asked before the panel is switched below, so the player is told once when the bet becomes
    // too low, and not at each further change.
    if (!active && !_raiseBetPanel->IsActive()) TellOf("the least bet");
    _raiseBetPanel->SetActive(!active);
    const bool isBonus = _currentDailyMission && _currentDailyMission->IsBonus();
    // The limits on spins and time give way to the request for a higher bet.
    _conditionPanel->SetActive(active && isBonus && _currentDailyMission->BonusData->HasConditionExceptMinBet());
}

void DailyRushBonusIndicator::SpinStarted() {
    if (!_currentDailyMission || !_currentDailyMission->BonusData) return;
    DailyBonusMissionData& limits = *_currentDailyMission->BonusData;
    // A spin below the least bet does not use up the limit. A limit of zero means none was set or
    // it has run out, so no second request follows.
    if (_betService->CurrentBet().Value() < limits.MinBet || limits.SpinLimit <= 0) return;
    // Counted down in the mission data itself: a limit of 3 shows 2, 1 and 0 over three spins.
    SetSpinLimitText(--limits.SpinLimit);
    if (limits.SpinLimit > 0) return;
    // After the last spin the server is asked only once the game has stopped, and Take(1) keeps
    // later stops from asking again.
    _slotMachineManager->IsGamePlaying().WhereEquals(false).Take(1).Subscribe(
        _whileShown, [this] { _requestService->GetDailyAndGoldRush(); });
}

}
