/*
 * Counts the outstanding tasks for each signal type and lets a routine wait until none is left. An
 * entry exists only while its count is above zero, so an empty list is all that Wait has to check
 * for.
 */
#include "engine/core/spin/JobBarrier.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr double LongWait = 10;

// A job in the list of those that wait, however its routine ends.
class WaitingJob {
public:
    WaitingJob(std::vector<SignalType>& jobs, SignalType job) : _jobs(jobs), _job(job) { jobs.push_back(job); }
    // Erases the first equal entry. If the same job waits twice, it does not matter which of the
    // two goes.
    ~WaitingJob() { _jobs.erase(std::find(_jobs.begin(), _jobs.end(), _job)); }
    WaitingJob(const WaitingJob&) = delete;

private:
    std::vector<SignalType>& _jobs;
    SignalType _job;
};

}

void JobBarrier::Register(SignalType type) {
    auto found = std::find_if(_tasks.begin(), _tasks.end(), [&](auto& task) { return task.type == type; });
    // A repeated type keeps its first time: registered at 5 s and again at 8 s, it shows as x2
    // with its age counted from 5 s.
    if (found != _tasks.end())
        ++found->count;
    else
        _tasks.push_back({type, 1, Time::Now()});
}

void JobBarrier::UnRegister(SignalType type) {
    auto found = std::find_if(_tasks.begin(), _tasks.end(), [&](auto& task) { return task.type == type; });
    if (found != _tasks.end() && --found->count == 0) _tasks.erase(found);
}

bool JobBarrier::IsOutstanding(SignalType type) const {
    return std::any_of(_tasks.begin(), _tasks.end(), [&](auto& task) { return task.type == type; });
}

Routine JobBarrier::Wait(SignalType job, bool forPlayer) {
    WaitingJob listed(_jobs, job);
    Owner reminder;
    After(reminder, LongWait, [this, job, forPlayer] {
        if (!IsFree() && !forPlayer && Log::Writes(Log::Level::Warning))
            Log::Warning("{} has waited {} s for {}", ShortName(job), LongWait, Describe());
    });
    co_await Until([this] { return IsFree(); });
}

std::string JobBarrier::Describe() const {
    std::string text;
    for (auto& [type, count, since] : _tasks)
        text += fmt::format("{}{}{} ({:.1f} s)", text.empty() ? "" : ", ", ShortName(type),
                            count > 1 ? fmt::format(" x{}", count) : "", Time::Now() - since);
    return text;
}

std::string ShortName(SignalType type) {
    std::string_view name = type.Name();
    // Searches for the second dot from the right. "A.Slot.SpinSignal" gives "Slot.SpinSignal"; a
    // name with a single dot or none comes back whole.
    auto area = name.rfind('.', name.rfind('.') - 1);
    return std::string(area == name.npos ? name : name.substr(area + 1));
}

}
