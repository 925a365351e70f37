/*
 * Turns mission numbers into display text and drives the progress bar, logo and countdown that
 * mission views have in common. A derived view calls MoveProgressTo, whose routine redraws through
 * DisplayCurrentProgress frame by frame and then calls the hooks the view may override. The value
 * last drawn stays in _currentProgress, so the next move continues from it.
 */
#include "app/features/dailyrush/MissionView.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/core/Motion.h"

namespace App {

namespace {

constexpr std::string_view Bold = "<font=\"display\">";
constexpr float LongestSmoothing = 3; // smoothing times

}

std::string MissionTexts::Coins(double coins) {
    return NumberExtensions::FormatWithThousandsSuffix(coins, 10'000);
}

std::string MissionTexts::SpinsLeft(int64_t spins) {
    // A negative count reads as 0, and both 0 and 1 take the singular.
    return fmt::format("{}{}</font>{} LEFT", Bold, std::max<int64_t>(spins, 0), spins < 2 ? " SPIN" : " SPINS");
}

std::string MissionTexts::TimeLeft(int64_t seconds) {
    return OV_NumberToStringUtils::ParseTimerCountDownToText(double(seconds), Bold, "0.55") + "</font> Left";
}

std::string MissionTexts::MinBet(double bet) {
    return fmt::format("MIN BET: {}{}", Bold, Coins(bet));
}

// Rounding alone could show 100% too early: 249 of 250 is 99.6, which rounds to 100 and is held at
// 99 until the target is reached.
std::string MissionTexts::Percent(float progress, float target) {
    constexpr float Nearly = 99;
    if (target <= 0) return "0%";
    const float percent = std::round(progress / target * 100);
    return fmt::format("{:.0f}%", progress < target ? std::min(percent, Nearly) : 100);
}

EXPOSE(MissionProgressView, Component, _progressBarTransform, _progressDisplay, _progressIndicatorUpdateTime,
       _barEndPositionRange)

void MissionProgressView::DisplayCurrentProgress(float progress, float target) {
    _currentProgress = progress;
    _progressDisplay->SetText(ProgressText(std::min(progress, target), target));
    // With the default range of -311 to 0, a progress of 5 out of 20 puts the bar at x = -233.25.
    // A target of zero or less leaves it empty instead of dividing by it.
    const float x = Lerp(_barEndPositionRange.x, _barEndPositionRange.y, target > 0 ? Clamp01(progress / target) : 0);
    _progressBarTransform->SetAnchoredPosition({x, _progressBarTransform->AnchoredPosition().y});
}

std::string MissionProgressView::ProgressText(float progress, float target) const {
    return WithTargetValue("[target_value]", std::round(progress)) +
           WithTargetValue("/[target_value]", std::round(target));
}

void MissionProgressView::MoveProgressTo(float progress, float target) {
    StopProgress();
    _progressAnimation = StartRoutine(AnimateProgress(progress, target));
}

Routine MissionProgressView::AnimateProgress(float progress, float target) {
    // A value below the one shown restarts the bar at 0, so that it fills up rather than slides
    // back.
    DisplayCurrentProgress(progress < _currentProgress ? 0 : _currentProgress, target);
    for (float velocity = 0, elapsed = 0; _currentProgress < progress; elapsed += Time::Delta()) {
        const float next = Approach(_currentProgress, progress, velocity, _progressIndicatorUpdateTime, Time::Delta());
        // The smoothed value closes in ever more slowly, so after three smoothing times (0.75
        // seconds by default) the bar jumps to the goal, which also ends the loop.
        DisplayCurrentProgress(elapsed < LongestSmoothing * _progressIndicatorUpdateTime ? next : progress, target);
        co_await NextFrame();
    }
    OnProgressReached(progress, target);
    co_await NextFrame();
    DisplayCurrentProgress(progress, target);
    OnProgressSettled();
}

void MissionProgressView::SetInstruction(Text& text, const DailyRushMissionData& mission) {
    if (!mission.Text.empty()) text.SetText(mission.Instruction());
}

void MissionProgressView::LoadLogo(Image& logo, const DailyRushMissionData& mission) {
    if (logo.IsEnabled() && _logoAddress == mission.Icon) return;
    _logoAddress = mission.Icon;
    logo.SetEnabled(false);
    if (mission.Icon.empty()) return;
    auto show = [this, &logo, address = mission.Icon](std::shared_ptr<Texture> texture) {
        // The address may have changed during the download. A late picture for an earlier mission
        // is dropped here.
        if (!texture || address != _logoAddress) return;
        logo.SetTexture(std::move(texture));
        logo.SetEnabled(true);
    };
    _imageDownloadManager->LoadTexture(mission.Icon, Bound(*this, show), true);
}

void MissionProgressView::SetupTimeCondition(BaseTimer& timer, Text& text, int64_t seconds) {
    auto setTimeCondition = [&text](int64_t left) { text.SetText(MissionTexts::TimeLeft(left)); };
    timer.RestartTimer(seconds, setTimeCondition, [this, &timer] {
        timer.StopTimer();
        _requestService->GetDailyAndGoldRush();
    });
}

}
