/*
 * Drives the dial of the chaser and its banner from the mission data. The dial's Init hands the
 * mission to the banner, fills the ring and starts the countdown; later progress is animated and
 * ends in RefreshClaimable, which switches the claim look and marks the controller's mission as
 * ready to collect. Each time the banner opens, it asks the dial and the controller which button
 * fits. Claims from either of them end in the controller.
 */
#include "app/features/chaser/ChaserBonusViews.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/dailyrush/MissionView.h"
#include "runtime/core/Clock.h"

namespace App {

EXPOSE(ChaserBonusTooltip, Component, _controller, _indicator, _sideBannerAnimation, _sideBannerInstructionsText,
       _topInfoText, _rewardText, _logo, _claimButton, _dailyRushButton, _completedButton, _duration, Close,
       OnClaimClick, OnDailyRushClick)
ANIMATION_NEEDS(ChaserBonusTooltip, "_sideBannerAnimation", Trigger("Open"), Trigger("Close"),
                State("ChaserBonusTooltip_Opening"), State("ChaserBonusTooltip_Opened"))
EXPOSE(ChaserBonusIndicator, Component, _controller, _tooltip, _progressBarImage, _claimButtonImage,
       _innerClaimButtonImage, _progressDisplay, _claimAnim, _progressBarBecomingClaim, _progressBarCompleted,
       _progressIndicatorUpdateTime, OnClaimClick, OnIndicatorClicked)
ANIMATION_NEEDS(ChaserBonusIndicator, "_claimAnim", Parameter("IsClaimable"))

namespace {

constexpr double OpeningDelay = 0.1; // seconds
constexpr Color Dimmed{0.4f, 0.4f, 0.4f};

// What is left of a critically damped move from rest, after so many of its smoothing times.
float LeftOfMove(float times) {
    // Falls from 1 at the start to 3 * e^-2, about 0.41, after one smoothing time, and to 7 *
    // e^-6, about 0.017, after three.
    return (1 + 2 * times) * std::exp(-2 * times);
}

}

// --- the banner

void ChaserBonusTooltip::Init(std::shared_ptr<ChaserBonusMissionData> mission) {
    CurrentDailyMission = std::move(mission);
    _sideBannerInstructionsText->SetText(CurrentDailyMission->Instruction());
    _rewardText->SetText(NumberExtensions::FormatWithCommas(CurrentDailyMission->CoinReward));
    LoadIcon();
}

void ChaserBonusTooltip::LoadIcon() {
    if (!CurrentDailyMission->Icon.empty()) _imageDownloadManager->LoadImage(CurrentDailyMission->Icon, _logo);
}

bool ChaserBonusTooltip::IsOpen() const {
    // The sliding state counts as open too, so a click during the slide closes the banner instead
    // of opening it again.
    return _sideBannerAnimation->IsCurrentState("ChaserBonusTooltip_Opened") ||
           _sideBannerAnimation->IsCurrentState("ChaserBonusTooltip_Opening");
}

void ChaserBonusTooltip::Open() {
    // A click on the dial before a mission has arrived ends here.
    if (!CurrentDailyMission || !CurrentDailyMission->IsChaserBonusIdValid()) return;
    const bool isClaimable = _indicator->IsClaimable(), isCompleted = _controller->IsChaserBonusCompleted();
    // At most one button is active: claimable alone gives the claim, completed alone the completed
    // button, neither the way to the daily rush, and both together none.
    _claimButton->Object().SetActive(isClaimable && !isCompleted);
    _dailyRushButton->Object().SetActive(!isClaimable && !isCompleted);
    _completedButton->Object().SetActive(!isClaimable && isCompleted);
    SetButtonsInteractable(true);
    LoadIcon();
    _closing.Stop();
    // Each call starts this time anew; with a _duration of 4 the banner stays 8 seconds.
    _closing = After(*this, 2 * _duration, [this] { Close(); });
    _opening.Stop();
    _opening = After(*this, OpeningDelay, [this] {
        // Asked only after the delay: a banner that is already out gets its new button without
        // sliding again.
        if (!IsOpen()) _sideBannerAnimation->SetTrigger("Open");
    });
}

void ChaserBonusTooltip::Close() {
    // Without this, a banner closed within the opening delay would still slide out afterwards.
    _opening.Stop();
    _closing.Stop();
    if (IsOpen()) _sideBannerAnimation->SetTrigger("Close");
    SetButtonsInteractable(false);
}

void ChaserBonusTooltip::SetButtonsInteractable(bool interactable) {
    for (const Ref<Button>& button : {_claimButton, _dailyRushButton, _completedButton})
        button->SetInteractable(interactable);
}

void ChaserBonusTooltip::OnClaimClick() {
    // While data is on hold the click is dropped, and the banner stays open for another try.
    if (_controller->IsOnHold().Value()) return;
    _indicator->OnClaimDone();
    _controller->OnClaimClick();
    Close();
}

void ChaserBonusTooltip::OnDailyRushClick() {
    _controller->ShowDailyRush();
    Close();
}

// --- the dial

void ChaserBonusIndicator::Start() {
    _controller->IsOnHold().Subscribe(*this, [this](bool isOnHold) {
        _claimButtonImage->SetColor(isOnHold ? Dimmed : Color::White());
        _innerClaimButtonImage->SetActive(!isOnHold);
    });
}

void ChaserBonusIndicator::OnDisable() {
    Log::Info("OnDisable");
    _countdown.Stop();
    _progressing.Stop();
    if (_tooltip && _claimAnim) Deactivate(); // unless they are destroyed together
    _currentMission = nullptr;
}

void ChaserBonusIndicator::Deactivate() {
    OnClaimDone();
    _tooltip->Close();
}

void ChaserBonusIndicator::Init(const ChaserBonusData& data, bool isFirstTime) {
    // Has to be found out before _currentMission is overwritten below.
    const bool isNew = !data.ChaserMission->SameMission(_currentMission.get());
    if (isNew) CurrentMissionProgress.Reset(); // it may tell of the mission before as done
    _currentMission = data.ChaserMission;
    _tooltip->Init(_currentMission);
    // A running animation would go on writing its older value over the one shown next.
    _progressing.Stop();
    ShowProgress(_currentMission->CurrentProgress, _currentMission->Target);
    RefreshClaimable();
    // Counts from one second less and never from below zero: 60 starts at 59, while 0 or a
    // negative timer starts at 0.
    _countdown.Start(*this, std::max<int64_t>(data.ChaserTimer, 1) - 1,
                     [this](int64_t left) { _tooltip->SetTimerText(Utils_TimeFormatting::ToDaytime(double(left))); });
    // The same mission arriving again only refreshes the dial; the banner is announced for a first
    // or a changed mission.
    if (IsActiveAndEnabled() && (isFirstTime || isNew))
        _turns->ShowCard(*_tooltip, "the chaser bonus", _currentMission->ChaserBonusId, [this] { _tooltip->Open(); });
}

void ChaserBonusIndicator::ShowProgress(float progress, float target) {
    // A target of zero gives an empty ring instead of a division by zero; 30 of 120 fills a
    // quarter, and anything beyond the target stays at full.
    const float part = target > 0 ? Clamp01(progress / target) : 0;
    _currentProgress = progress;
    _progressBarImage->SetFillAmount(part);
    _progressDisplay->SetText(MissionTexts::Percent(progress, target));
}

void ChaserBonusIndicator::UpdateProgress(const DailyMissionProgress& progress) {
    // Stored before the animation runs, so IsClaimable can already say yes while the ring is still
    // moving.
    CurrentMissionProgress.Populate(progress);
    _progressing.Stop();
    _progressing = StartRoutine(AnimateProgress(progress.Progress, progress.Target));
}

Routine ChaserBonusIndicator::AnimateProgress(float progress, float target) {
    // Progress below what is shown is taken as a new start: from 80 to 20 the ring climbs from 0
    // to 20 and does not run backwards.
    const float from = progress < _currentProgress ? 0 : _currentProgress;
    for (float time = 0; time < 3 * _progressIndicatorUpdateTime; time += Time::Delta()) {
        // From 40 to 100 with a smoothing time of 0.25, the ring stands at about 75.6 after 0.25
        // seconds.
        ShowProgress(progress + (from - progress) * LeftOfMove(time / _progressIndicatorUpdateTime), target);
        co_await NextFrame();
    }
    // Closes the last 1.7 percent or so that the curve leaves after three smoothing times.
    ShowProgress(progress, target);
    if (progress == target) _audioManager->PlayOneShot(_progressBarCompleted);
    co_await NextFrame();
    RefreshClaimable();
}

bool ChaserBonusIndicator::IsClaimable() const {
    if (_currentMission && (_currentMission->IsCompleted() || _currentMission->IsReadyToCollect())) return true;
    // Progress counts only once it names a mission.
    return !CurrentMissionProgress.MissionIDstr.empty() && CurrentMissionProgress.IsMissionCompleted();
}

void ChaserBonusIndicator::RefreshClaimable() {
    // The old state is read before it is set, so the sound and the reopening below come only on
    // the change to claimable, not with each refresh.
    const bool isClaimable = IsClaimable(), wasClaimable = _claimAnim->GetBool("IsClaimable");
    Log::Info("IsClaimable: {}", isClaimable);
    _claimAnim->SetBool("IsClaimable", isClaimable);
    if (!isClaimable || !_controller->ChaserMission) return;
    _controller->ChaserMission->Status = DailyRushMissionStatus::READY_TO_COLLECT;
    if (wasClaimable || !IsActiveAndEnabled()) return;
    _audioManager->PlayOneShot(_progressBarBecomingClaim);
    if (_tooltip->IsOpen()) _tooltip->Open(); // with the button that fits now
}

}
