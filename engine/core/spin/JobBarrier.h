// What holds a spin until everybody is done.
//
// Whoever starts work that the spin must not overtake registers a task, under the type of the signal whose work it is,
// and unregisters it when the work is done. The spin's next step, a job, starts once no task of any type is left. There
// is no time-out: a task that is never released holds the machine until the player leaves it. That is why the barrier
// knows how long each task has been there, and names them in the log when a job has waited for 10 seconds.
#pragma once

#include "runtime/core/Routine.h"
#include "runtime/streams/SignalHub.h"

#include <string>
#include <vector>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class JobBarrier {
public:
    struct Tasks {
        SignalType type;
        int count;
        double since; // game time at which the first of them was registered
    };

    void Register(SignalType type);
    void UnRegister(SignalType type); // harmless when there is none
    void Clear() { _tasks.clear(); }

    bool IsFree() const { return _tasks.empty(); }
    bool IsOutstanding(SignalType type) const;
    template <class... S>
    bool IsOutstanding() const {
        return (IsOutstanding(SignalType::Of<S>()) || ...);
    }

    // Ends when no task is left, in the next frame at the earliest. The barrier must outlive it.
    // One that waits for the player may take as long as it likes.
    Routine Wait(SignalType job, bool forPlayer = false);

    // For developers. Oldest first.
    const std::vector<Tasks>& Outstanding() const { return _tasks; }
    const std::vector<SignalType>& WaitingJobs() const { return _jobs; }
    std::string Describe() const; // "Slot.GameResultSignal x2 (12.5 s), Slot.DisplayWinsSignal (3.0 s)"

private:
    std::vector<Tasks> _tasks;
    std::vector<SignalType> _jobs;
};

// "Slot.GameResultSignal": area and class.
std::string ShortName(SignalType type);

}
