/*
 * Turns the computer's clock into a time that never runs backwards. Each public method takes the
 * lock, and those that need the present time call Look, which brings _latest and _madeUp up to
 * date.
 */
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
    // Seen 100 s, then set back to 40 s: 60 s are made up and the time stays at 100 s. A second
    // later it is 101 s. Once at most 6 s are missing, only those are still made up, so nothing
    // jumps back.
    const int64_t computer = _computer() + _skipped, behind = _latest - computer;
    const bool hasCaughtUp = behind <= _madeUp / 10; // nobody sets a clock right to the second
    _madeUp = hasCaughtUp ? std::max<int64_t>(behind, 0) : std::max(behind, _madeUp);
    _latest = computer + _madeUp;
}

int64_t Clock::Now() const {
    std::scoped_lock lock(_mutex);
    Look();
    return _latest / Second;
}

int64_t Clock::Lead() const {
    std::scoped_lock lock(_mutex);
    Look();
    return (_skipped + _madeUp) / Second;
}

int64_t Clock::Skipped() const {
    std::scoped_lock lock(_mutex);
    return _skipped / Second;
}

void Clock::Skip(int64_t seconds) {
    std::scoped_lock lock(_mutex);
    Look();
    // Both move together. Otherwise the jump would look like a computer that has caught up, and
    // _madeUp would be lost.
    _skipped += seconds * Second;
    _latest += seconds * Second;
}

void Clock::GoOn(int64_t lead, int64_t skipped, int64_t latest) {
    std::scoped_lock lock(_mutex);
    _skipped = skipped * Second;
    // The reverse of Lead, which is the sum of both.
    _madeUp = (lead - skipped) * Second;
    _latest = latest * Second;
}

}
