#include "server/core/Clock.h"

#include <algorithm>
#include <chrono>

namespace Server {

namespace {

constexpr int64_t Second = 1000; // milliseconds

int64_t MachineClock() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

}

Clock::Clock(std::function<int64_t()> computer) : _computer(computer ? std::move(computer) : MachineClock) {}

void Clock::Look() const {
    const int64_t computer = _computer();
    _latest = std::max(_latest, computer + _lead);
    _lead = _latest - computer;
}

int64_t Clock::Now() const {
    std::scoped_lock lock(_mutex);
    Look();
    return _latest / Second;
}

int64_t Clock::Lead() const {
    std::scoped_lock lock(_mutex);
    Look();
    return _lead / Second;
}

void Clock::Skip(int64_t seconds) {
    std::scoped_lock lock(_mutex);
    _lead += seconds * Second;
}

void Clock::GoOn(int64_t lead, int64_t latest) {
    std::scoped_lock lock(_mutex);
    _lead = lead * Second;
    _latest = latest * Second;
}

}
