// A countdown that templates place, right also after the app was in the background. Code has Countdown.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Property.h"

namespace App {

class BaseTimer : public Component {
public:
    static constexpr int64_t DefaultRemainingTime = -1;

    // Without time left it only calls `onFinished`. Otherwise that is called at 0 and at every later tick, until the
    // timer is stopped or restarted: who asks the server from it stops the timer first.
    void RestartTimer(int64_t remainingTime = DefaultRemainingTime, std::function<void(int64_t)> onChanged = nullptr,
                      std::function<void()> onFinished = nullptr, int64_t intervalInSeconds = 1);
    void StopTimer();

    Property<int64_t> TimerValue; // ticks that are left
    bool IsTimerRunning = false;  // from its first tick

private:
    void UpdateTimer(int64_t left);
    void SetRemainingTime(int64_t time);

    std::function<void(int64_t)> _onRemainingTimeChanged;
    std::function<void()> _onRemainingTimeFinished;
    TimerHandle _ticks;
};

}
