/*
 * Runs actions after a delay, repeatedly or once a condition holds, all as TimerState entries in
 * one list that is stepped once per Timers step. After, Every and When fill in an entry and Add
 * ties it to its owner; the handle refers to it weakly. Stopping or losing the owner only sets
 * `ended`, and OnStep drops such entries after its loop.
 */
#include "runtime/core/Routine.h"
#include "runtime/core/World.h"

namespace Runtime {

struct TimerState : OwnedLink {
    std::function<void()> action;
    std::function<bool()> condition;
    TimeKind time = TimeKind::Game;
    double due = 0;
    double period = -1; // none: fires once
    int64_t frame = 0;  // the first one in which it may fire
    bool ended = false;

    void OnOwnerEnded() noexcept override { ended = true; }
    void End() noexcept {
        ended = true;
        Detach();
    }
    double Now() const { return time == TimeKind::Game ? Time::Now() : Time::RealNow(); }
};

class Timers : public FrameSystem {
public:
    Timers() { World::Get().Join(FrameStep::Timers, *this); }

    TimerHandle Add(Owner& owner, std::shared_ptr<TimerState> timer) {
        // Waiting for the next frame keeps an action that starts a new timer without delay from
        // looping within one step.
        timer->frame = Time::FrameCount() + 1;
        timer->AttachTo(owner);
        _timers.push_back(timer);
        return TimerHandle(timer);
    }

    void OnStep(FrameStep) override {
        // Actions may add timers and so reallocate the list: hence the index, the fixed end and a
        // reference to the state itself, not to its slot.
        for (std::size_t i = 0, end = _timers.size(); i < end; ++i) {
            auto& timer = *_timers[i];
            if (!timer.ended && timer.frame <= Time::FrameCount()) Run(timer);
        }
        std::erase_if(_timers, [](auto& timer) { return timer->ended; });
    }
    void OnWorldEnd() override {
        for (auto& timer : _timers)
            timer->End();
    }

private:
    static void Run(TimerState& timer) {
        if (timer.condition) {
            bool holds = false;
            if (!Guarded(timer.GetOwner(), "condition", [&] { holds = timer.condition(); })) return timer.End();
            // The condition may itself have stopped the timer.
            if (!holds || timer.ended) return;
        }
        // Read once, so the loop ends: due at 10 with period 2 and now 15, it fires for 10, 12 and
        // 14, then waits for 16. A period of 0 moves just past now and fires once a frame.
        const double now = timer.Now() + Time::Rounding;
        while (!timer.ended && timer.due <= now) {
            // Fetched first, because End detaches the timer from its owner.
            Owner* owner = timer.GetOwner();
            if (timer.period < 0)
                timer.End();
            else
                timer.due = timer.period > 0 ? timer.due + timer.period : now + Time::Rounding;
            Guarded(owner, "timer", timer.action);
        }
    }

    std::vector<std::shared_ptr<TimerState>> _timers;
};

void TimerHandle::Stop() noexcept {
    if (auto timer = _state.lock()) timer->End();
}

bool TimerHandle::IsRunning() const {
    auto timer = _state.lock();
    return timer && !timer->ended;
}

TimerHandle After(Owner& owner, double seconds, std::function<void()> action, TimeKind time) {
    auto timer = std::make_shared<TimerState>();
    timer->action = std::move(action);
    timer->time = time;
    timer->due = timer->Now() + seconds;
    return World::Get().System<Timers>().Add(owner, std::move(timer));
}

TimerHandle Every(Owner& owner, double seconds, std::function<void()> action, TimeKind time, bool atOnce) {
    auto timer = std::make_shared<TimerState>();
    timer->action = std::move(action);
    timer->time = time;
    // A negative period would mean firing once, so it becomes 0.
    timer->period = std::max(seconds, 0.0);
    timer->due = timer->Now() + (atOnce ? 0 : timer->period);
    return World::Get().System<Timers>().Add(owner, std::move(timer));
}

TimerHandle When(Owner& owner, std::function<bool()> condition, std::function<void()> action) {
    auto timer = std::make_shared<TimerState>();
    timer->action = std::move(action);
    // `due` stays 0 and `period` negative: the clock holds nothing back, and it fires once.
    timer->condition = std::move(condition);
    return World::Get().System<Timers>().Add(owner, std::move(timer));
}

}
