/*
 * Counts down in ticks: RestartTimer clears the old countdown and starts a repeating one, whose
 * ticks go through UpdateTimer to the value and the callbacks.
 */
#include "app/ui/widgets/BaseTimer.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Repeat.h"

namespace App {

EXPOSE(BaseTimer, Component)

void BaseTimer::RestartTimer(int64_t remainingTime, std::function<void(int64_t)> onChanged,
                             std::function<void()> onFinished, int64_t intervalInSeconds) {
    StopTimer();
    if (remainingTime <= 0) return onFinished ? onFinished() : void();
    _onRemainingTimeChanged = std::move(onChanged);
    _onRemainingTimeFinished = std::move(onFinished);
    auto tick = [this, remainingTime, start = Time::RealNow(), interval = double(intervalInSeconds)] {
        // Counts from the real start time instead of adding up ticks, so missed ones are made up
        // for: with 10 left and an interval of 1, a tick after 4 seconds gives 6.
        const auto passed = int64_t((Time::RealNow() - start + Time::Rounding) / interval);
        UpdateTimer(std::max<int64_t>(remainingTime - passed, 0));
    };
    _ticks = Repeat(*this, double(intervalInSeconds), tick, TimeKind::Real);
    SetRemainingTime(remainingTime);
}

void BaseTimer::StopTimer() {
    _ticks.Stop();
    IsTimerRunning = false;
    _onRemainingTimeChanged = nullptr;
    _onRemainingTimeFinished = nullptr;
}

void BaseTimer::UpdateTimer(int64_t left) {
    IsTimerRunning = true;
    SetRemainingTime(left);
    if (left > 0) return;
    // Later ticks at 0 then call only onFinished.
    _onRemainingTimeChanged = nullptr;
    if (auto onFinished = _onRemainingTimeFinished) onFinished(); // a copy: it may stop the timer
    IsTimerRunning = false;
}

void BaseTimer::SetRemainingTime(int64_t time) {
    TimerValue.Set(time);
    // Called through a copy, as the callback may stop the timer and so clear the member.
    if (auto onChanged = _onRemainingTimeChanged) onChanged(time);
}

}
