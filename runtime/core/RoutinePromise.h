// How a Routine waits: what stands behind `co_await`. Features need only Routine.h.
#pragma once

#include "runtime/core/Routine.h"

#include <cstdint>
#include <exception>
#include <vector>

namespace Runtime {

// A started routine with all the steps that it awaits: they wait, stop and end as one.
struct RoutineState : OwnedLink, std::enable_shared_from_this<RoutineState> {
    enum class Wait : uint8_t { None, Frame, EndOfFrame, GameTime, RealTime, Condition, Event };

    void Suspend(Routine::Handle step, Wait kind, int64_t frames = 1, double seconds = 0);
    void Wake() noexcept; // the awaited event has happened: goes on in the next Routines step, or in this one

    Routine::Handle root, current; // current: the innermost step, which waits
    Wait wait = Wait::None;
    bool running = false, stopping = false, ended = false, woken = false;
    int64_t frame = 0; // first one in which it may go on
    double until = 0;
    const std::function<bool()>* condition = nullptr;
    std::exception_ptr conditionError;
    std::vector<std::weak_ptr<RoutineState>> waiters;

private:
    void OnOwnerEnded() noexcept override;
};

// Anything that is over once, and then wakes who waits for it, can be awaited.
template <class E>
concept AwaitedEvent = requires(const E& event, std::shared_ptr<RoutineState> waiter) {
    { event.IsOver() } -> std::convertible_to<bool>;
    event.WakeWhenOver(waiter);
};

struct Routine::promise_type {
    using Wait = RoutineState::Wait;

    RoutineState* state = nullptr;
    Handle parent; // the step that awaits this one
    std::exception_ptr error;

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() noexcept { error = std::current_exception(); }

    struct Awaiter {
        RoutineState& state;
        Wait kind;
        int64_t frames = 1;
        double seconds = 0;
        bool await_ready() const { return false; }
        void await_suspend(Handle step) { state.Suspend(step, kind, frames, seconds); }
        void await_resume() const {}
    };
    Awaiter await_transform(FrameWait wait) { return {*state, Wait::Frame, wait.frames}; }
    Awaiter await_transform(EndOfFrameWait) { return {*state, Wait::EndOfFrame}; }
    Awaiter await_transform(SecondsWait wait) {
        return {*state, wait.realTime ? Wait::RealTime : Wait::GameTime, 1, wait.seconds};
    }

    struct ConditionAwaiter {
        RoutineState& state;
        std::function<bool()> condition;
        bool await_ready() const { return false; }
        void await_suspend(Handle step) {
            state.condition = &condition;
            state.Suspend(step, Wait::Condition);
        }
        void await_resume() const {
            if (state.conditionError) std::rethrow_exception(std::exchange(state.conditionError, nullptr));
        }
    };
    ConditionAwaiter await_transform(UntilWait wait) { return {*state, std::move(wait.condition)}; }

    struct NestedAwaiter {
        RoutineState& state;
        Routine routine;
        bool await_ready() const { return false; }
        // Runs the step here: one that ends at once costs no frame, and a loop of such steps no stack.
        bool await_suspend(Handle parent) {
            Handle step = routine._handle;
            step.promise().state = &state;
            step.promise().parent = parent;
            if (state.stopping) return true;
            step.resume();
            return !step.done() || state.stopping;
        }
        void await_resume() const {
            if (auto& error = routine._handle.promise().error) std::rethrow_exception(error);
        }
    };
    NestedAwaiter await_transform(Routine routine) { return {*state, std::move(routine)}; }

    template <class T>
    struct AsyncAwaiter {
        RoutineState& state;
        Async<T> async;
        bool await_ready() const { return async.HasValue() && !state.stopping; }
        void await_suspend(Handle step) {
            if (async.IsDone()) return state.Suspend(step, Wait::Frame); // a failure never arrives in the same call
            state.Suspend(step, Wait::Event);
            async.WhenDone([waiter = state.weak_from_this()] {
                if (auto routine = waiter.lock()) routine->Wake();
            });
        }
        T await_resume() const { return async.Value(); }
    };
    template <class T>
    AsyncAwaiter<T> await_transform(Async<T> async) {
        return {*state, std::move(async)};
    }

    template <class E>
    struct EventAwaiter {
        RoutineState& state;
        E event;
        bool await_ready() const { return event.IsOver() && !state.stopping; }
        void await_suspend(Handle step) {
            state.Suspend(step, Wait::Event);
            event.WakeWhenOver(state.shared_from_this());
        }
        void await_resume() const {}
    };
    template <AwaitedEvent E>
    EventAwaiter<E> await_transform(E event) {
        return {*state, std::move(event)};
    }
};

}
