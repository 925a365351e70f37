#include "app/ui/widgets/BaseTimer.h"

#include "app/core/shortcuts/Saturating.h"
#include "runtime/device/Device.h"

namespace App {

EXPOSE(BaseTimer, Component)

void BaseTimer::Awake() {
    Device::OnFocus().Subscribe(*this, &BaseTimer::OnForeground);
    Device::OnPause().Subscribe(*this, [this](bool isPaused) { OnForeground(!isPaused); });
}

void BaseTimer::RestartTimer(int64_t remainingTime, std::function<void(int64_t)> onChanged,
                             std::function<void()> onFinished, int64_t intervalInSeconds) {
    StopTimer();
    if (remainingTime <= 0) return onFinished ? onFinished() : void();
    if (!Device::HasFocus()) _lastRecord = {Time::UtcNow(), remainingTime};
    _onRemainingTimeChanged = std::move(onChanged);
    _onRemainingTimeFinished = std::move(onFinished);
    _ticks = Every(*this, double(intervalInSeconds), [this] { UpdateTimer(); });
    SetRemainingTime(remainingTime);
}

void BaseTimer::StopTimer() {
    _ticks.Stop();
    IsTimerRunning = false;
    _onRemainingTimeChanged = nullptr;
    _onRemainingTimeFinished = nullptr;
    _lastRecord.reset(); // it says nothing of the next countdown
}

void BaseTimer::UpdateTimer() {
    IsTimerRunning = true;
    SetRemainingTime(std::max<int64_t>(TimerValue.Value(), 1) - 1);
    if (TimerValue.Value() > 0) return;
    _onRemainingTimeChanged = nullptr;
    if (auto onFinished = _onRemainingTimeFinished) onFinished(); // a copy: it may stop the timer
    IsTimerRunning = false;
}

void BaseTimer::SetRemainingTime(int64_t time) {
    TimerValue.Set(time);
    if (auto onChanged = _onRemainingTimeChanged) onChanged(time);
}

void BaseTimer::OnForeground(bool isInFront) {
    if (!_ticks.IsRunning()) return;
    if (!isInFront) {
        _lastRecord = {Time::UtcNow(), TimerValue.Value()};
    } else if (_lastRecord) {
        const auto away = std::chrono::duration_cast<std::chrono::seconds>(Time::UtcNow() - _lastRecord->time);
        // A clock that was set back meanwhile does not prolong it.
        SetRemainingTime(std::max<int64_t>(
            std::min(Saturating::Difference(_lastRecord->value, away.count()), TimerValue.Value()), 0));
    }
}

}
