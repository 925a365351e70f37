/*
 * Runs coroutines in slices from the steps of the frame. StartRoutine ties a shared state to its
 * owner and runs it to its first wait; Suspend notes what it waits for, and OnStep resumes those
 * that are due. In a state, `root` is the outermost coroutine and `current` the one to resume
 * next. Finishing, being stopped and the owner's end all lead to End, which frees the coroutine
 * and wakes its waiters. Ended states stay listed until a pass is over, so loops by index hold.
 */
#include "runtime/core/Routine.h"

#include "runtime/core/World.h"

namespace Runtime {

Routine& Routine::operator=(Routine&& other) noexcept {
    std::swap(_handle, other._handle);
    return *this;
}

Routine::~Routine() {
    if (_handle) _handle.destroy();
}

// All started routines, and the steps of the frame in which they go on.
class Routines : public FrameSystem {
public:
    Routines() {
        for (auto step : {FrameStep::Routines, FrameStep::EndOfFrame})
            World::Get().Join(step, *this);
    }
    static Routines& Get() { return World::Get().System<Routines>(); }

    void Start(std::shared_ptr<RoutineState> routine) {
        _routines.push_back(routine);
        Resume(*routine);
    }

    void StopAll(const Owner* owner) noexcept {
        // Ending one may start others, which stay.
        for (std::size_t i = 0, end = _routines.size(); i < end; ++i)
            if (!_routines[i]->ended && (!owner || _routines[i]->GetOwner() == owner)) Stop(*_routines[i]);
    }

    // A coroutine can't be destroyed while it runs, so a running one is only marked and Resume
    // ends it once control is back.
    static void Stop(RoutineState& routine) noexcept {
        if (routine.ended) return;
        if (routine.running)
            routine.stopping = true;
        else
            End(routine);
    }

    // Matters only during a pass, which may already be beyond the woken routine; otherwise the
    // next Routines step finds `woken` by itself.
    void OnWake() { _wokenInStep |= _resuming; }
    int64_t FrameEnds() const { return _frameEnds; }

    void OnStep(FrameStep step) override;
    void OnWorldEnd() override { StopAll(nullptr); }

private:
    template <class F>
    void ResumeAll(F isDue);
    static void Resume(RoutineState& routine);
    static void End(RoutineState& routine) noexcept;

    std::vector<std::shared_ptr<RoutineState>> _routines; // in the order they were started
    int64_t _frameEnds = 0;
    bool _resuming = false, _wokenInStep = false;
};

void RoutineState::Suspend(Routine::Handle step, Wait kind, int64_t frames, double seconds) {
    current = step;
    wait = kind;
    woken = false;
    // At least one frame on: a wait of 0 frames begun in frame 10 is due in frame 11, not again in
    // the same pass.
    frame = Time::FrameCount() + std::max<int64_t>(frames, 1);
    if (kind == Wait::GameTime)
        until = Time::Now() + seconds;
    else if (kind == Wait::RealTime)
        until = Time::RealNow() + seconds;
    else if (kind == Wait::EndOfFrame)
        frame = Routines::Get().FrameEnds() + 1;
}

void RoutineState::Wake() noexcept {
    woken = true;
    if (World::Exists()) Routines::Get().OnWake();
}

void RoutineState::OnOwnerEnded() noexcept {
    Routines::Stop(*this);
}

void Routines::OnStep(FrameStep step) {
    using Wait = RoutineState::Wait;
    if (step == FrameStep::EndOfFrame) {
        // Counted before the test: a wait begun at count 7 asks for 8 and is due now, while one
        // begun during this pass asks for 9.
        ++_frameEnds;
        return ResumeAll([&](const RoutineState& r) { return r.wait == Wait::EndOfFrame && r.frame <= _frameEnds; });
    }
    const int64_t frame = Time::FrameCount();
    const double now = Time::Now() + Time::Rounding, realNow = Time::RealNow() + Time::Rounding;
    ResumeAll([&](RoutineState& r) {
        // Tested before the frame number, so an event can resume its waiter in the frame in which
        // it began to wait.
        if (r.wait == Wait::Event) return r.woken;
        if (r.frame > frame) return false;
        switch (r.wait) {
        case Wait::Frame:
            return true;
        case Wait::GameTime:
            return r.until <= now;
        case Wait::RealTime:
            return r.until <= realNow;
        case Wait::Condition:
            r.frame = frame + 1;
            try {
                World::CallScope scope;
                return (*r.condition)();
            } catch (...) {
                // A throwing condition counts as due, so the error is kept for its own routine and
                // the pass goes on for the others.
                r.conditionError = std::current_exception();
                return true;
            }
        default:
            return false;
        }
    });
    // Whoever waited for one that ended after it in the order still goes on in this frame.
    while (std::exchange(_wokenInStep, false))
        ResumeAll([](const RoutineState& r) { return r.wait == Wait::Event && r.woken; });
}

template <class F>
void Routines::ResumeAll(F isDue) {
    _resuming = true;
    bool anyEnded = false;
    // The end is fixed beforehand: routines started during the pass have already run to their
    // first wait. Starting them may also move the vector's storage, hence the index and a
    // reference to the state itself.
    for (std::size_t i = 0, end = _routines.size(); i < end; ++i) {
        RoutineState& routine = *_routines[i];
        // `ended` is tested again because the condition called by `isDue` may stop this very
        // routine.
        if (!routine.ended && isDue(routine) && !routine.ended) Resume(routine);
        anyEnded |= routine.ended;
    }
    _resuming = false;
    if (anyEnded) std::erase_if(_routines, [](auto& routine) { return routine->ended; });
}

void Routines::Resume(RoutineState& routine) {
    World::CallScope scope;
    routine.running = true;
    for (;;) {
        auto step = routine.current;
        routine.wait = RoutineState::Wait::None;
        step.resume();
        // A finished nested routine hands over to its parent in the same call, without losing a
        // frame; one that is merely suspended leaves the loop.
        if (routine.stopping || !step.done() || !step.promise().parent) break;
        routine.current = step.promise().parent;
    }
    routine.running = false;
    if (routine.stopping || routine.root.done()) End(routine);
}

void Routines::End(RoutineState& routine) noexcept {
    // Set first, so that a Stop from a destructor run by `destroy` below returns at once instead
    // of ending it twice.
    routine.ended = true;
    // Read before `destroy`, since the promise goes with the coroutine.
    if (auto error = routine.root.promise().error; error) {
        try {
            std::rethrow_exception(error);
        } catch (...) {
            LogException(routine.GetOwner(), "routine");
        }
    }
    routine.Detach();
    routine.root.destroy();
    for (auto& waiter : std::exchange(routine.waiters, {}))
        if (auto waiting = waiter.lock()) waiting->Wake();
}

RoutineHandle StartRoutine(Owner& owner, Routine routine) {
    RoutineHandle handle;
    handle._state = std::make_shared<RoutineState>();
    RoutineState& state = *handle._state;
    state.root = state.current = routine.Release();
    state.root.promise().state = &state;
    state.AttachTo(owner);
    // With an owner that has ended, AttachTo has already ended the state, so the routine never
    // runs a line.
    if (!state.ended) Routines::Get().Start(handle._state);
    return handle;
}

void StopRoutines(Owner& owner) noexcept {
    if (World::Exists()) Routines::Get().StopAll(&owner);
}

bool RoutineHandle::IsRunning() const {
    return _state && !_state->ended && !_state->stopping;
}

void RoutineHandle::Stop() noexcept {
    auto state = _state; // the handle may be a local of what ends here
    if (state) Routines::Stop(*state);
}

bool RoutineHandle::DoneWait::IsOver() const {
    return !state || state->ended;
}

void RoutineHandle::DoneWait::WakeWhenOver(const std::shared_ptr<RoutineState>& waiter) const {
    if (IsOver())
        waiter->Wake();
    else
        state->waiters.push_back(waiter);
}

}
