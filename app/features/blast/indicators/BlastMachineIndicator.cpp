/*
 * Shows the event inside a machine: a bar with energy flying to it, a badge with the won picks, a
 * button or a timer, and the tooltips. Setters store the picks, the blocked flag and the timer
 * flag, and Refresh works out from these together which of the bar frame, button and timer plate
 * is visible.
 */
#include "app/features/blast/indicators/BlastMachineIndicator.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/features/blast/BlastUtils.h"

namespace App {

namespace {

constexpr std::string_view NoPicksInfoText = "FILL THE BAR TO GET EXTRA TURN",
                           UserHasPicksInfoText = "PLAY TO FIND THE GEM’S BLAST";
constexpr double LeastShortenedBet = 10'000;
constexpr float GrowTime = 0.3f, HoverTime = 1, FlightTime = 1, TimerStay = 5;

}

EXPOSE(BlastInfoTooltip, FeatureMachineTooltip, _infoText, _playButton, _buyButton)
EXPOSE(BlastRaiseBetTooltip, FeatureMachineTooltip, _minBetText)
EXPOSE(BlastCollectTooltip, FeatureMachineTooltip)
EXPOSE(BlastEnergyAnimationElement, Component, _animationTransform, _flyingTrajectory, _audioClip)
EXPOSE(BlastMachineIndicator, FeatureMachineIndicator, _animationElements, _barFrame, _timerPlate)

void BlastInfoTooltip::Start() {
    _playButton->onClick.Add(*this, [this] { OnPlayClick.Execute(); });
    _buyButton->onClick.Add(*this, [this] { OnBuyClick.Execute(); });
}

void BlastRaiseBetTooltip::SetMinBet(double bet) {
    _minBetText->SetText("MIN BET: " + NumberExtensions::FormatWithThousandsSuffix(bet, LeastShortenedBet));
}

// The spark grows at the world origin, hovers, then flies to local zero, which is its parent's
// place. That takes 0.3 + 1 + 1 = 2.3 seconds, and the object stays active throughout, which marks
// it as taken for AnimateGettingEnergy.
void BlastEnergyAnimationElement::Animate(std::function<void()> onComplete) {
    SceneObject& spark = *_animationTransform;
    Tween::StopAll(spark);
    spark.SetPosition({});
    spark.SetLocalScale(Vec3());
    Object().SetActive(true);
    _audioManager->PlayOneShot(_audioClip);
    Sequence(*this)
        .Then(Tween::Scale(spark, 1, GrowTime))
        .Wait(HoverTime)
        .Then(Tween::MoveLocal(spark, {}, FlightTime).SetEase(_flyingTrajectory))
        .Call([this, onComplete = std::move(onComplete)] {
            Object().SetActive(false);
            if (onComplete) onComplete();
        });
}

void BlastMachineIndicator::Start() {
    FeatureMachineIndicator::Start();
    Refresh();
}

void BlastMachineIndicator::AnimateGettingEnergy(std::function<void()> onComplete) {
    for (const auto& element : _animationElements)
        if (!element->Object().IsActive()) return element->Animate(std::move(onComplete));
}

void BlastMachineIndicator::UpdateBet(double currentBet, double minBet) {
    // The enabled state is set first because Refresh reads it.
    SetEnable(currentBet >= minBet);
    Refresh();
}

void BlastMachineIndicator::UpdateWonPicks(int64_t picks) {
    _wonPicks = picks;
    _badge->SetActive(picks > 0);
    // The badge takes an int, so 3,000,000,000 picks show as 2,147,483,647 instead of wrapping
    // round.
    _badge->SetValue(int(std::min<int64_t>(picks, std::numeric_limits<int>::max())));
    Refresh();
    BlastInfoTooltip& info = *GetTooltip<BlastInfoTooltip>();
    info.SetInfo(picks != 0 ? UserHasPicksInfoText : NoPicksInfoText);
    info.SetPlayButtonActive(picks > 0);
}

void BlastMachineIndicator::SetProgressBlocked(bool blocked) {
    _isProgressBlocked = blocked;
    blocked ? _infoButton->Object().SetActive(true) : Refresh();
}

void BlastMachineIndicator::ShowTimer() {
    _isTimerShown = true;
    // A second call restarts the five seconds, so the earlier end cannot cut the new showing
    // short.
    _timerEnd.Stop();
    _timerEnd = After(*this, TimerStay, [this] {
        _isTimerShown = false;
        Refresh();
    });
    Refresh();
}

void BlastMachineIndicator::SetTimer(int64_t seconds) {
    if (_isTimerShown) SetInfo(BlastUtils::GetTimerText(seconds));
}

void BlastMachineIndicator::Refresh() {
    // It is time to play when progress is blocked, or when the bet is too low for the indicator
    // but picks are waiting: 2 picks with a bet under the minimum give true, 2 picks with a
    // sufficient bet and unblocked progress give false.
    const bool isTimeToPlay = _isProgressBlocked || (!IsIndicatorEnabled() && _wonPicks > 0);
    _barFrame->SetActive(!_isTimerShown);
    _infoButton->Object().SetActive(!_isTimerShown && isTimeToPlay);
    _timerPlate->SetActive(_isTimerShown);
}

}
