// One running game: the frame and its steps, and the systems that take part in them.
#pragma once

#include "runtime/core/Clock.h"
#include "runtime/core/Ref.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

// The order of a frame is a contract; features rely on it.
enum class FrameStep {
    Input,     // events of the window, then pointer events
    Messages,  // the server client's queue, finished worker results and loads, in the order of arrival
    Start,     // Start of new components
    FixedStep, // none, one or several times a frame
    Update,    // Update of all, then per-frame streams
    Timers,    // timers, intervals and delayed calls
    Routines,  // routines resume, in the order they were started
    Tweens,
    Animators, // animation controllers, clips and sequences
    Skeletons,
    Particles,
    LateUpdate,
    Layout,
    Draw,
    EndOfFrame, // routines that wait for the end of the frame
    Destroy,    // what Destroy and DestroyNow left; sound follows its sources
    Count
};

// A part of the runtime that takes part in frames: tweens, layout, sound... It is made when it is first asked for, and
// destroyed with the world, newest first.
class FrameSystem {
public:
    virtual ~FrameSystem() = default;
    // Called for each step that the system joined, systems of a step in the order they joined.
    virtual void OnStep(FrameStep step) = 0;
    // The world is about to be destroyed: every system is still there, the scene's objects are gone.
    virtual void OnWorldEnd() {}
};

// There is one at a time. A test makes its own, with a clock that it moves.
class World {
public:
    explicit World(std::shared_ptr<TimeSource> time = std::make_shared<MachineTime>());
    ~World();
    World(const World&) = delete;

    static World& Get(); // throws when there is none
    static bool Exists();

    void RunFrame();
    // Inside RunFrame, or while a CallScope lives.
    bool IsInFrame() const { return _calls > 0; }
    FrameStep CurrentStep() const { return _step; }

    template <class T>
    T& System() {
        static const std::size_t slot = NextSlot();
        if (slot < _slots.size() && _slots[slot]) return static_cast<T&>(*_slots[slot]);
        return static_cast<T&>(Add(slot, [] { return std::unique_ptr<FrameSystem>(new T); }));
    }
    // Called by a system's constructor.
    void Join(FrameStep step, FrameSystem& system);

    // Runs at the end of this frame (step Destroy), or at once outside of a frame.
    void AtFrameEnd(std::function<void()> action);
    // Frees it at the end of this frame, or at once outside of a frame.
    static void FreeAtFrameEnd(Tracked* released) noexcept;

    // A handler may release its own owner, or destroy its own object: while a scope lives, their memory does too.
    // Guarded, hooks and routines have one.
    class CallScope {
    public:
        CallScope() noexcept;
        ~CallScope();
        CallScope(const CallScope&) = delete;
    };

    // Work under way outside the main thread (a load, a request, a worker's job). Under a test clock each frame first
    // waits, in real time, until none is left; after 10 s it fails and names them.
    class Pending {
    public:
        explicit Pending(std::string what); // any thread
        ~Pending();
        Pending(const Pending&) = delete;

    private:
        int64_t _id;
    };
    // Set by tests; the game never waits.
    bool waitsForPending = false;
    double patience = 10; // seconds for that, in real time

private:
    static std::size_t NextSlot();
    FrameSystem& Add(std::size_t slot, std::unique_ptr<FrameSystem> (*make)());

    void RunStep(FrameStep step);
    void FreeReleased() noexcept;

    struct Data;
    std::unique_ptr<Data> _data;
    std::vector<FrameSystem*> _slots;
    int _calls = 0;
    FrameStep _step = FrameStep::Input;
};

// Every call into a component's, a feature's or a test's code from a frame goes through this: an exception is logged
// with what it came from (an object's path), and the frame goes on. False when it threw.
void LogException(const Tracked* source, std::string_view what) noexcept; // inside a catch block
template <class F>
bool Guarded(const Tracked* source, std::string_view what, F&& action) noexcept {
    World::CallScope scope;
    try {
        action();
        return true;
    } catch (...) {
        LogException(source, what);
        return false;
    }
}

}
