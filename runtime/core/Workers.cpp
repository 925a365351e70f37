#include "runtime/core/Workers.h"

#include "runtime/core/Async.h"
#include "runtime/core/Log.h"
#include "runtime/core/World.h"

#include <fmt/format.h>

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

namespace Runtime {

namespace {

constexpr unsigned MaxWorkers = 4;

struct Job {
    std::unique_ptr<World::Pending> pending;
    std::function<void()> work;
    std::function<void(std::exception_ptr)> done;
};

struct Shared {
    std::mutex mutex;
    std::condition_variable changed;

    std::vector<std::function<void()>> messages;
    std::map<int64_t, std::string> pending;
    int64_t nextPending = 0;

    std::deque<Job> jobs;
    std::vector<std::thread> threads;
    unsigned idle = 0;
    bool stopping = false;

    ~Shared() { Workers::Stop(); }
};

Shared& State() {
    static Shared state;
    return state;
}

void Do(Job job) noexcept {
    std::exception_ptr error;
    try {
        job.work();
    } catch (...) {
        error = std::current_exception();
    }
    // The work's own captures end on the main thread too, where they were made.
    PostToMain([work = std::move(job.work), done = std::move(job.done), error] { done(error); });
}

void Work() noexcept {
    Shared& state = State();
    for (;;) {
        Job job;
        {
            std::unique_lock lock(state.mutex);
            ++state.idle;
            state.changed.wait(lock, [&] { return state.stopping || !state.jobs.empty(); });
            --state.idle;
            if (state.jobs.empty()) return;
            job = std::move(state.jobs.front());
            state.jobs.pop_front();
        }
        Do(std::move(job));
    }
}

}

void PostToMain(std::function<void()> action) {
    Shared& state = State();
    std::lock_guard lock(state.mutex);
    state.messages.push_back(std::move(action));
}

void RunOnWorker(std::string what, std::function<void()> work, std::function<void(std::exception_ptr)> done) {
    Job job{std::make_unique<World::Pending>(std::move(what)), std::move(work), std::move(done)};
    Shared& state = State();
    std::lock_guard lock(state.mutex);
    state.jobs.push_back(std::move(job));
    if (state.idle < state.jobs.size() && state.threads.size() < MaxWorkers) state.threads.emplace_back(Work);
    state.changed.notify_all();
}

struct WorkerLane::State {
    std::mutex mutex;
    std::deque<Job> jobs;
    bool isRunning = false;

    void RunAll() {
        for (;;) {
            Job job;
            {
                std::lock_guard lock(mutex);
                isRunning = !jobs.empty();
                if (!isRunning) return;
                job = std::move(jobs.front());
                jobs.pop_front();
            }
            Do(std::move(job));
        }
    }
};

WorkerLane::WorkerLane() : _state(std::make_shared<State>()) {}

void WorkerLane::Run(std::string what, std::function<void()> work, std::function<void(std::exception_ptr)> done) {
    Job job{std::make_unique<World::Pending>(std::move(what)), std::move(work), std::move(done)};
    {
        std::lock_guard lock(_state->mutex);
        _state->jobs.push_back(std::move(job));
        if (std::exchange(_state->isRunning, true)) return;
    }
    RunOnWorker(
        "a lane of work", [state = _state] { state->RunAll(); }, [](std::exception_ptr) {});
}

World::Pending::Pending(std::string what) {
    Shared& state = State();
    std::lock_guard lock(state.mutex);
    _id = state.nextPending++;
    state.pending.emplace(_id, std::move(what));
}

World::Pending::~Pending() {
    Shared& state = State();
    std::lock_guard lock(state.mutex);
    state.pending.erase(_id);
    state.changed.notify_all();
}

namespace Workers {

void WaitForPending(double seconds) {
    Shared& state = State();
    std::unique_lock lock(state.mutex);
    if (state.changed.wait_for(lock, std::chrono::duration<double>(seconds), [&] { return state.pending.empty(); }))
        return;
    std::string names;
    for (auto& [id, what] : state.pending)
        names += (names.empty() ? "" : ", ") + what;
    throw std::runtime_error(fmt::format("still under way after {} s: {}", seconds, names));
}

void DeliverMessages() {
    std::vector<std::function<void()>> messages;
    {
        std::lock_guard lock(State().mutex);
        if (State().messages.empty()) return;
        messages.swap(State().messages);
    }
    for (auto& message : messages)
        Guarded(nullptr, "a message to the main thread", message);
}

void DropMessages() noexcept {
    std::vector<std::function<void()>> messages; // freed after the lock: what they hold may post again
    std::lock_guard lock(State().mutex);
    messages.swap(State().messages);
}

void Stop() noexcept {
    Shared& state = State();
    std::vector<std::thread> threads;
    {
        std::lock_guard lock(state.mutex);
        state.stopping = true;
        threads.swap(state.threads);
        state.changed.notify_all();
    }
    for (auto& thread : threads)
        thread.join();
    std::lock_guard lock(state.mutex);
    state.stopping = false;
}

}

AsyncError AsAsyncError(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const AsyncError& known) {
        return known;
    } catch (const std::exception& other) {
        return {AsyncError::Kind::Other, other.what()};
    } catch (...) {
        return {AsyncError::Kind::Other, "unknown exception"};
    }
}

}
