/*
 * Polls an obstacle once a frame until it is gone, and logs what a long wait is for. WhenFree runs
 * the same wait in a routine of its owner and then the action.
 */
#include "app/core/waits/Waits.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"

namespace App {

namespace {

constexpr double Patience = 10; // seconds

Routine ActWhenFree(std::string who, Obstacle obstacle, std::function<void()> action) {
    co_await UntilFree(std::move(who), std::move(obstacle));
    action();
}

}

Routine UntilFree(std::string who, Obstacle obstacle) {
    std::string told;
    for (double since = Time::RealNow();; co_await NextFrame()) {
        const std::string_view what = obstacle();
        if (what.empty()) co_return;
        // The same obstacle is not logged twice in a row. A new one is logged only when ten
        // seconds have passed since the start or the last warning, however often it changed
        // between.
        if (what == told || Time::RealNow() - since < Patience) continue;
        Log::Warning("{} waits for: {}", who, what);
        told = what;
        since = Time::RealNow();
    }
}

RoutineHandle WhenFree(Owner& owner, std::string who, Obstacle obstacle, std::function<void()> action) {
    return StartRoutine(owner, ActWhenFree(std::move(who), std::move(obstacle), std::move(action)));
}

}
