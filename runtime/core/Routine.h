// Step-wise work as coroutines, which read like the description of what happens:
//
//     Routine Reel::EndOfReel(std::function<void()> endAction) {
//         StartLandingSounds();
//         co_await Seconds(reelStopTimeEstimate);
//         endAction();
//     }
//
// Take parameters by value; never make a coroutine from a capturing lambda.
#pragma once

#include "runtime/core/Async.h"
#include "runtime/core/Owner.h"

#include <coroutine>
#include <functional>
#include <memory>

namespace Runtime {

struct RoutineState; // of one started routine: its owner, what it waits for, who waits for it

// What a coroutine function returns: not started yet. Start it with an owner, or co_await it from another routine
// (a nested routine that ends at once costs no frame). An exception goes to the awaiting routine, otherwise to the log.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, {})) {}
    Routine& operator=(Routine&& other) noexcept;
    ~Routine();

    Handle Release() { return std::exchange(_handle, {}); }

private:
    friend promise_type;
    explicit Routine(Handle handle) : _handle(handle) {}
    Handle _handle;
};

// A started routine. Copies share it; letting go of the handle stops nothing.
class RoutineHandle {
public:
    RoutineHandle() = default;
    bool IsRunning() const;
    // Also from inside the routine itself: it is marked, and destroyed once suspended. Ends the step it awaits and
    // whatever awaits it.
    void Stop() noexcept;
    // `co_await handle.Done();` waits for its end, however it ends, without stopping it when the waiter is stopped.
    struct DoneWait {
        std::shared_ptr<RoutineState> state;
        bool IsOver() const;
        void WakeWhenOver(const std::shared_ptr<RoutineState>& waiter) const;
    };
    DoneWait Done() const { return {_state}; }

private:
    friend RoutineHandle StartRoutine(Owner&, Routine);
    std::shared_ptr<RoutineState> _state;
};

// Runs to its first wait inside this call. Ends with its owner. Hidden components may start and go on with routines.
RoutineHandle StartRoutine(Owner& owner, Routine routine);
void StopRoutines(Owner& owner) noexcept;

// Waits. Routines resume once a frame, in the order they were started.
struct FrameWait {
    int frames = 1;
};
struct EndOfFrameWait {};
struct SecondsWait {
    double seconds;
    bool realTime;
};
struct UntilWait {
    std::function<bool()> condition;
};
inline FrameWait NextFrame() {
    return {};
}
inline FrameWait Frames(int count) {
    return {count};
}
// After drawing. Asked for at a frame's end it means the next frame's end.
inline EndOfFrameWait EndOfFrame() {
    return {};
}
inline SecondsWait Seconds(double gameTime) {
    return {gameTime, false};
} // 0 waits for the next frame
inline SecondsWait RealSeconds(double time) {
    return {time, true};
}
// Tested once a frame, first in the next one.
inline UntilWait Until(std::function<bool()> condition) {
    return {std::move(condition)};
}
// An Async<T> is waited for as it is, and gives its value or throws its AsyncError.

// Timers and intervals on game time (or real time). All end with their owner, or by Stop.
struct TimerState;
class TimerHandle {
public:
    TimerHandle() = default;
    explicit TimerHandle(std::weak_ptr<TimerState> state) : _state(std::move(state)) {}
    void Stop() noexcept;
    bool IsRunning() const;

private:
    std::weak_ptr<TimerState> _state;
};
enum class TimeKind { Game, Real };
// Fires once, in a later frame, also for 0 or less.
TimerHandle After(Owner& owner, double seconds, std::function<void()> action, TimeKind time = TimeKind::Game);
// First after one period, or in the next frame; catches up: 0.01 s ticks several times a frame. A period of 0 or
// less ticks once a frame.
TimerHandle Every(Owner& owner, double seconds, std::function<void()> action, TimeKind time = TimeKind::Game,
                  bool atOnce = false);
// Calls `action` in the first later frame in which `condition` holds.
TimerHandle When(Owner& owner, std::function<bool()> condition, std::function<void()> action);

}

#include "runtime/core/RoutinePromise.h"
