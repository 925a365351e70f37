#include "app/core/waits/Waits.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"

namespace App {

namespace {

constexpr double Patience = 10; // seconds, also between the lines

Routine ActWhenFree(std::string who, Obstacle obstacle, std::function<void()> action) {
    co_await UntilFree(std::move(who), std::move(obstacle));
    action();
}

}

Routine UntilFree(std::string who, Obstacle obstacle) {
    for (double toldAt = Time::RealNow();; co_await NextFrame()) {
        const std::string_view what = obstacle();
        if (what.empty()) co_return;
        if (Time::RealNow() - toldAt < Patience) continue;
        Log::Warning("{} waits for: {}", who, what);
        toldAt = Time::RealNow();
    }
}

RoutineHandle WhenFree(Owner& owner, std::string who, Obstacle obstacle, std::function<void()> action) {
    return StartRoutine(owner, ActWhenFree(std::move(who), std::move(obstacle), std::move(action)));
}

}
