// The server's time: the computer's clock, but never back. When that is set back, it goes on from the latest time that
// was seen, so that nothing waits for a date that was wrong, until the computer's has caught up.
#pragma once

#include <cstdint>
#include <functional>
#include <mutex>

namespace Server {

class Clock {
public:
    explicit Clock(std::function<int64_t()> computer = nullptr); // milliseconds since 1970; empty: the machine's

    // Any thread. Seconds since 1970.
    int64_t Now() const;
    int64_t Lead() const; // before the computer's clock

    void Skip(int64_t seconds);
    int64_t Skipped() const;
    void GoOn(int64_t lead, int64_t skipped, int64_t latest); // from where an earlier run has ended

private:
    void Look() const;

    const std::function<int64_t()> _computer;
    mutable std::mutex _mutex;
    int64_t _skipped = 0; // milliseconds, as the others
    mutable int64_t _madeUp = 0, _latest = 0;
};

}
