// Seconds that run out, by the calendar's clock, so that time spent in the background counts. A member of who shows
// them.
//
//     _countdown.Start(*this, data.TimeLeft, [this](int64_t left) { _label->SetText(ToHours(left)); });
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Routine.h"

namespace App {

class Countdown {
public:
    // In place of one that runs. `onSecond` hears what is left: at once, and then every second until 0.
    void Start(Owner& owner, int64_t seconds, std::function<void(int64_t left)> onSecond);
    void Stop() { _ticks.Stop(); }
    bool IsRunning() const { return _ticks.IsRunning(); }

private:
    TimerHandle _ticks;
};

}
