/*
 * Drives a feature's indicator: its tooltips, lock, timer and reaction to taps. Methods write the
 * public state first and then execute Update, so that whoever listens reads finished values. On
 * entering a machine an intro tooltip about the minimum bet comes after a short delay; later spins
 * with too low a bet show it again and shake the indicator. The flags that limit these repeats
 * last until OnDisable.
 */
#include "app/features/indicators/BaseIndicatorHandler.h"

#include "app/core/log/InnerLog.h"

namespace App {

namespace {

constexpr double IntroDelay = 1;
constexpr float ShakeDuration = 2;

}

void BaseIndicatorHandlerImplementation::Initialize() {
    _stateManager->MachineCurrentState().WhereEquals(MachineState::Playing).Subscribe(*this, [this] {
        if (IsBetLow())
            ShowMinBetTooltipIfBetLow();
        else
            _minBetTooltipShown = false;
    });
}

void BaseIndicatorHandlerImplementation::ShowMinBetTooltipIfBetLow() {
    if (State == IndicatorState::Disabled || MinBet() <= 0 || !IsBetLow() || _minBetTooltipShown) return;
    // The intro shows the same text, so a spin during it brings no second tooltip, though it may
    // still shake.
    if (!_isShowingIntro) {
        ShowTooltip(MinBetTooltipDurationSeconds, MinBetTooltip());
        _minBetTooltipShown = true;
    }
    // The exchange lets the shake happen once between enabling and disabling.
    if (std::exchange(_shookThisMachineSession, true)) return;
    Shake.Execute(ShakeDuration);
    Update.Execute();
}

void BaseIndicatorHandlerImplementation::OnEnable() {
    if (_showedMinBetOnEnterThisMachine) return;
    // Set before the delay, so that a spin within the first second does not get ahead of the
    // intro.
    _isShowingIntro = true;
    _intro = After(*this, IntroDelay, [this] { ShowIntro(); });
}

void BaseIndicatorHandlerImplementation::ShowIntro() {
    _showedMinBetOnEnterThisMachine = true;
    _isShowingIntro = State != IndicatorState::Disabled; // a tooltip would end in Idle, and so unlock it
    if (_isShowingIntro)
        ShowTooltip(MinBetTooltipDurationSeconds, MinBetTooltip(), [this] { _isShowingIntro = false; });
}

void BaseIndicatorHandlerImplementation::OnDisable() {
    // A pending intro must not appear after the indicator has been disabled.
    _intro.Stop();
    _isShowingIntro = _shookThisMachineSession = _showedMinBetOnEnterThisMachine = _minBetTooltipShown = false;
}

void BaseIndicatorHandlerImplementation::OnClick() {
    // During free spins taps are ignored whatever the state.
    if (!_isClickable || _slotEngineController->FreeSpinsHandler.IsInFreeSpins.Value()) {
        InnerLog(*this, "IndicatorHandler: Click: ignored");
    } else if (State == IndicatorState::Idle) {
        InnerLog(*this, "IndicatorHandler: Click: Idle");
        ProcessClickIdle();
    } else if (State == IndicatorState::Tooltip) {
        InnerLog(*this, "IndicatorHandler: Click: Tooltip, changing to Idle");
        ForceIdle.Execute();
    }
}

void BaseIndicatorHandlerImplementation::ShowTooltip(float durationSeconds, std::string text,
                                                     std::function<void()> onEnd) {
    _isWaitingForTooltip.Set(true);
    TooltipShowingDuration = durationSeconds;
    TooltipText = std::move(text);
    State = IndicatorState::Tooltip;
    Update.Execute();
    // Ends the waiting flag before onEnd runs; State itself is not changed here.
    After(*this, durationSeconds, [this, onEnd = std::move(onEnd)] {
        _isWaitingForTooltip.Set(false);
        if (onEnd) onEnd();
    });
}

void BaseIndicatorHandlerImplementation::SetTimer(std::optional<double> seconds) {
    IsTimerActive = seconds.has_value();
    // Rounds up, so 4.2 seconds read 5 and 0 appears only when time is up; no timer gives -1. The
    // clamp precedes the cast because converting a double beyond int's range is undefined.
    Timer = int(std::clamp<double>(std::ceil(seconds.value_or(-1)), -1, std::numeric_limits<int>::max()));
    // A timer takes the place of the bottom text; clearing the timer does not bring the text back.
    if (seconds) BottomText.clear();
}

void BaseIndicatorHandlerImplementation::SetLockedState() {
    State = IndicatorState::Disabled;
    Progress = 0;
    CounterText.clear();
    IsCounterBackgroundDisabled = true;
    IsTimerActive = IsButtonActive = IsNotificationBadgeActive = false;
    Update.Execute();
}

void BaseIndicatorHandlerImplementation::HideIndicator() {
    // Unlike the locked state, hiding leaves State as it was.
    IsActive = IsNotificationBadgeActive = false;
    Progress = 0;
    Update.Execute();
}

void BaseIndicatorHandlerImplementation::OnTimeIsUp() {
    IsNotificationBadgeActive = true;
    Update.Execute();
    After(*this, TimesUpDurationSeconds, [this] { OnTimeUpFinished(); });
}

}
