/*
 * Fixes the end as a point in time and measures afresh at each tick, so late ticks add up to no
 * error.
 */
#include "app/core/shortcuts/Countdown.h"

#include "app/core/shortcuts/Saturating.h"
#include "runtime/core/Repeat.h"

namespace App {

void Countdown::Start(Owner& owner, int64_t seconds, std::function<void(int64_t)> onSecond) {
    auto tick = [this, end = Saturating::FromNow<std::chrono::seconds>(seconds), onSecond = std::move(onSecond)] {
        const auto left = std::chrono::round<std::chrono::seconds>(end - Time::UtcNow()).count();
        if (left <= 0) Stop();
        onSecond(std::max<int64_t>(left, 0));
    };
    Stop();
    _ticks = Repeat(owner, 1, tick, TimeKind::Real);
    // After Repeat, so that with no time left the Stop inside reaches the new timer.
    tick();
}

}
