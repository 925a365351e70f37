// For what is only worth doing now, such as a request: as Every, but once when many periods have passed at a stroke.
#pragma once

#include "runtime/core/Clock.h"
#include "runtime/core/Routine.h"

namespace Runtime {

inline TimerHandle Repeat(Owner& owner, double seconds, std::function<void()> action, TimeKind time = TimeKind::Game,
                          bool atOnce = false) {
    auto onceAFrame = [action = std::move(action), last = int64_t(-1)]() mutable {
        if (std::exchange(last, Time::FrameCount()) != Time::FrameCount()) action();
    };
    return Every(owner, seconds, std::move(onceAFrame), time, atOnce);
}

}
