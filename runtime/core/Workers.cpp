/*
 * Runs work on a few background threads and brings the results back as messages, which run when
 * DeliverMessages is called. One shared state under one mutex holds the messages, the job queue,
 * the threads and the names of what is pending. RunOnWorker queues a job, a thread takes it, and
 * its outcome is posted as a message. A WorkerLane builds on this to run its jobs in order, using
 * at most one queued or running job of the pool for it. Stop lets the threads empty the queue and
 * joins them.
 */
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
    // Freed at the end of a round in Work, after the result is posted. So once nothing is pending,
    // the messages of these jobs are in the list, though perhaps not delivered.
    std::unique_ptr<World::Pending> pending;
    std::function<void()> work;
    std::function<void(std::exception_ptr)> done;
};

struct Shared {
    std::mutex mutex;
    std::condition_variable hasJobs, isSettled; // for the workers; for who waits until nothing is pending

    std::vector<std::function<void()>> messages;
    std::map<int64_t, std::string> pending;
    int64_t nextPending = 0;

    std::deque<Job> jobs;
    std::vector<std::thread> threads;
    // Workers that wait for a job, including those notified but not yet running.
    unsigned idle = 0;
    bool stopping = false;

    // Destroying a thread that is not joined would end the program, so this comes before the
    // members go.
    ~Shared() { Workers::Stop(); }
};

Shared& State() {
    static Shared state;
    return state;
}

void Work() noexcept {
    Shared& state = State();
    for (;;) {
        Job job;
        {
            std::unique_lock lock(state.mutex);
            ++state.idle;
            state.hasJobs.wait(lock, [&] { return state.stopping || !state.jobs.empty(); });
            --state.idle;
            // Tested instead of stopping, so that the jobs still queued are done before the thread
            // leaves.
            if (state.jobs.empty()) return;
            job = std::move(state.jobs.front());
            state.jobs.pop_front();
        }
        std::exception_ptr error;
        try {
            job.work();
        } catch (...) {
            error = std::current_exception();
        }
        // The work's own captures end on the main thread too, where they were made.
        PostToMain([work = std::move(job.work), done = std::move(job.done), error] { done(error); });
    }
}

}

void PostToMain(std::function<void()> action) {
    Shared& state = State();
    std::lock_guard lock(state.mutex);
    state.messages.push_back(std::move(action));
}

void RunOnWorker(std::string what, std::function<void()> work, std::function<void(std::exception_ptr)> done) {
    // Made before the lock: Pending's constructor takes the same mutex, which cannot be locked
    // twice.
    Job job{std::make_unique<World::Pending>(std::move(what)), std::move(work), std::move(done)};
    Shared& state = State();
    std::lock_guard lock(state.mutex);
    state.jobs.push_back(std::move(job));
    // Compared with the queue and not with 0, since a notified worker counts as idle until it has
    // taken its job. With one idle and two jobs queued, another thread starts.
    if (state.idle < state.jobs.size() && state.threads.size() < MaxWorkers) state.threads.emplace_back(Work);
    state.hasJobs.notify_one();
}

struct WorkerLane::State : std::enable_shared_from_this<State> {
    using Jobs = std::vector<std::unique_ptr<Job>>;

    explicit State(std::string what) : what(std::move(what)) {}

    void WorkAll() {
        Jobs jobs;
        for (;;) {
            {
                std::lock_guard lock(mutex);
                // Set under the lock that also guards waiting: Run either adds its job before this
                // test, or finds false and starts a new round.
                isWorking = !waiting.empty();
                if (!isWorking) return;
                jobs.swap(waiting);
            }
            for (auto& job : jobs) {
                job->Work();
                std::lock_guard lock(finishedMutex);
                finished.push_back(std::move(job));
                // One message serves all jobs that finish before it runs. It holds the state, so
                // the lane itself may be gone by then.
                if (!std::exchange(isPosted, true)) PostToMain([self = shared_from_this()] { self->FinishAll(); });
            }
            // The pointers were moved out and are null. Without this the next swap would put them
            // into waiting.
            jobs.clear();
        }
    }
    void FinishAll() {
        Jobs jobs;
        {
            std::lock_guard lock(finishedMutex);
            jobs.swap(finished);
            // Cleared together with the swap, so a job that finishes later posts a new message.
            isPosted = false;
        }
        for (auto& job : jobs)
            Guarded(nullptr, what, [&] { job->Finish(); });
    }

    const std::string what;
    std::mutex mutex, finishedMutex;
    Jobs waiting, finished;
    bool isWorking = false, isPosted = false;
};

WorkerLane::WorkerLane(std::string what) : _state(std::make_shared<State>(std::move(what))) {}

void WorkerLane::Run(std::unique_ptr<Job> job) {
    {
        std::lock_guard lock(_state->mutex);
        _state->waiting.push_back(std::move(job));
        // Someone is already working and will take this job in its next round.
        if (std::exchange(_state->isWorking, true)) return;
    }
    RunOnWorker(
        _state->what, [state = _state] { state->WorkAll(); }, [](const std::exception_ptr&) {});
}

World::Pending::Pending(std::string what) {
    Shared& state = State();
    std::lock_guard lock(state.mutex);
    // A number as the key, because several may have the same name.
    _id = state.nextPending++;
    state.pending.emplace(_id, std::move(what));
}

World::Pending::~Pending() {
    Shared& state = State();
    std::lock_guard lock(state.mutex);
    state.pending.erase(_id);
    if (state.pending.empty()) state.isSettled.notify_all();
}

namespace Workers {

// Throws with the names of what is left when the time is up. It delivers no messages itself.
void WaitForPending(double seconds) {
    Shared& state = State();
    std::unique_lock lock(state.mutex);
    if (state.isSettled.wait_for(lock, std::chrono::duration<double>(seconds), [&] { return state.pending.empty(); }))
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
        // Run without the lock, since messages may post new ones. Those wait for the next call.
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
        state.hasJobs.notify_all();
    }
    // Joined without the lock, which the workers need to finish. Not to be called from a worker,
    // which cannot join itself.
    for (auto& thread : threads)
        thread.join();
    std::lock_guard lock(state.mutex);
    // Lets RunOnWorker start new threads after a stop.
    state.stopping = false;
}

}

// error must not be null. An AsyncError keeps its kind; anything else becomes Other.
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
