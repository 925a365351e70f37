// A value that arrives later on the main thread: a load, a request, a worker's result.
#pragma once

#include "runtime/core/Owner.h"
#include "runtime/core/World.h"

#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Runtime {

// Why an Async failed. Callers that act on a failure look at the kind, never at the text.
struct AsyncError : std::runtime_error {
    enum class Kind { Other, Missing, Broken, Network, TimedOut, Cancelled };
    AsyncError(Kind kind, const std::string& what) : std::runtime_error(what), kind(kind) {}
    Kind kind;
};

// Cheap to copy; all copies share one result. Routines wait for it: `Sprite sprite = co_await
// Assets::Load<Sprite>(key);`
template <class T>
class Async {
public:
    class Source;

    bool IsDone() const { return _state->value || _state->error; }
    bool HasValue() const { return _state->value.has_value(); }
    const T& Value() const { // throws the error, or std::logic_error while it is under way
        if (_state->error) std::rethrow_exception(_state->error);
        if (!_state->value) throw std::logic_error("the value has not arrived yet");
        return *_state->value;
    }
    std::exception_ptr Error() const { return _state->error; }
    float Progress() const { return IsDone() ? 1 : _state->progress; }

    // Each waiter is called once, in the order given, unless its owner has ended: with the value at once if it is
    // there, a failure never inside this call.
    void Then(Owner& owner, std::function<void(const T&)> onValue,
              std::function<void(const AsyncError&)> onError = nullptr) const;

    // For awaiting: called once, when done.
    void WhenDone(std::function<void()> waiter) const {
        if (IsDone())
            waiter();
        else
            _state->waiters.push_back(std::move(waiter));
    }

private:
    struct State {
        std::optional<T> value;
        std::exception_ptr error;
        float progress = 0;
        std::vector<std::function<void()>> waiters;
    };
    explicit Async(std::shared_ptr<State> state) : _state(std::move(state)) {}
    std::shared_ptr<State> _state;
};

// The side that delivers; main thread only (see RunOnWorker and PostToMain). The first result counts.
template <class T>
class Async<T>::Source {
public:
    Source() : _state(std::make_shared<State>()) {}
    Async<T> Result() const { return Async<T>(_state); }
    void SetProgress(float progress) const { _state->progress = progress; }
    void Succeed(T value) const {
        if (_state->value || _state->error) return;
        _state->value = std::move(value);
        Notify();
    }
    void Fail(AsyncError::Kind kind, const std::string& what) const {
        Fail(std::make_exception_ptr(AsyncError(kind, what)));
    }
    void Fail(std::exception_ptr error) const {
        if (_state->value || _state->error) return;
        _state->error = std::move(error);
        Notify();
    }

private:
    void Notify() const {
        auto keep = _state; // a waiter may release who delivers
        for (auto& waiter : std::exchange(keep->waiters, {}))
            Guarded(nullptr, "what waited for a result", waiter);
    }
    std::shared_ptr<State> _state;
};

// Any thread. Runs in the next frame's Messages step, in the order posted.
void PostToMain(std::function<void()> action);
// Runs `work` on the worker pool, then `done` on the main thread.
void RunOnWorker(std::string what, std::function<void()> work, std::function<void(std::exception_ptr)> done);

// Work that must not be overtaken: its jobs run one at a time on a worker, and are finished on the main thread, all in
// the order given. It costs little for each of many small jobs.
class WorkerLane {
public:
    // Made and destroyed on the main thread.
    struct Job {
        virtual ~Job() = default;
        virtual void Work() noexcept = 0; // on a worker
        virtual void Finish() = 0;        // on the main thread
    };

    explicit WorkerLane(std::string what);
    // What was given to the lane is done even when the lane has gone.
    void Run(std::unique_ptr<Job> job);

private:
    struct State;
    std::shared_ptr<State> _state;
};

// `auto picture = co_await OnWorker("decode " + key, [bytes] { return Decode(bytes); });`
template <class F>
auto OnWorker(std::string what, F work) -> Async<std::invoke_result_t<F>> {
    using T = std::invoke_result_t<F>;
    typename Async<T>::Source source;
    auto value = std::make_shared<std::optional<T>>();
    RunOnWorker(
        std::move(what), [value, work = std::move(work)]() mutable { *value = work(); },
        [value, source](std::exception_ptr error) {
            if (error)
                source.Fail(error);
            else
                source.Succeed(std::move(**value));
        });
    return source.Result();
}

// Calls `action` in the next frame's Messages step. Failures that must not arrive inside the call use it.
inline void NextStep(std::function<void()> action) {
    PostToMain(std::move(action));
}

[[nodiscard]] AsyncError AsAsyncError(const std::exception_ptr& error);

template <class T>
void Async<T>::Then(Owner& owner, std::function<void(const T&)> onValue,
                    std::function<void(const AsyncError&)> onError) const {
    if (HasValue()) return onValue(*_state->value);
    auto deliver = [state = _state.get(), lifetime = Lifetime(owner), onValue = std::move(onValue),
                    onError = std::move(onError)] {
        if (!lifetime) return;
        Guarded(lifetime.Object(), "what waited for a result", [&] {
            if (state->value)
                onValue(*state->value);
            else if (onError)
                onError(AsAsyncError(state->error));
        });
    };
    if (_state->error)
        PostToMain([deliver, keep = _state] { deliver(); });
    else
        _state->waiters.push_back(std::move(deliver));
}

}
