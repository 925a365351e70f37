/*
 * Reads the machine's clocks, or moves a test's time by hand.
 */
#include "runtime/core/Clock.h"

namespace Runtime {

double MachineTime::Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

Utc MachineTime::UtcNow() {
    return std::chrono::time_point_cast<std::chrono::milliseconds>(std::chrono::system_clock::now());
}

void TestTime::Advance(double seconds) {
    // UTC counts whole milliseconds: what is left over counts next time.
    auto milliseconds = [this] { return int64_t(_now * 1000 + 1e-6); };
    // Differences of totals lose nothing: from zero, three steps of 0.0004 s add 0, 0 and 1 ms.
    int64_t before = milliseconds();
    _now += seconds;
    _utc += std::chrono::milliseconds(milliseconds() - before);
}

}
