/*
 * Drives the one running world frame by frame and keeps the clock that the Time functions read.
 * RunFrame advances that clock and then runs the steps in their order, calling the systems that
 * joined each. What handlers release inside a call scope is put aside, and freed in the Destroy
 * step or when the outermost scope ends. The clock and the current world are globals, so a second
 * world is refused until the first is destroyed.
 */
#include "runtime/core/World.h"

#include "runtime/core/Async.h"
#include "runtime/core/Log.h"
#include "runtime/core/ObjectTree.h"
#include "runtime/core/TimeSkip.h"
#include "runtime/core/Workers.h"

#include <array>
#include <ctime>

namespace Runtime {

namespace {

// The frame's times, and where they come from.
struct FrameClock {
    std::shared_ptr<TimeSource> source;
    // start is the reading of the source that counts as zero; realNow is the time since then at
    // the last frame, now the sum of the limited and scaled frame times.
    double start = 0, realNow = 0, now = 0;
    float delta = 0, realDelta = 0, scale = 1;
    float fixedStep = Time::DefaultFixedStep;
    double fixedDue = 0; // game time that fixed steps have not covered yet
    int64_t frame = 0;
    Utc startDate{};
    // The lead as last compared, and the seconds that MoveCalendar has added. After
    // MoveCalendar(3600) the next frame finds 3600 s of sleep and moves start back by as much.
    double calendarsLead = 0, calendarMoved = 0;

    explicit FrameClock(std::shared_ptr<TimeSource> time = nullptr) : source(std::move(time)) {
        if (!source) return;
        start = source->Now();
        startDate = source->UtcNow();
        calendarsLead = CalendarsLead();
    }

    // How far the calendar is ahead of the steady time.
    double CalendarsLead() const {
        return std::chrono::duration<double>(source->UtcNow().time_since_epoch()).count() + calendarMoved -
               source->Now();
    }

    // The steady time stands still while the computer sleeps, the calendar does not. One that was set back changes
    // nothing.
    void CountSleep() {
        constexpr double LeastSleep = 1; // less is how the two are read
        const double slept = CalendarsLead() - calendarsLead;
        if (std::abs(slept) < LeastSleep) return;
        // Taken over in both directions, or a calendar set back by 10 s would be found again in
        // each frame.
        calendarsLead += slept;
        start -= std::max(slept, 0.0);
    }

    void Advance() {
        CountSleep();
        double elapsed = source->Now() - start;
        // After a long pause the frame gets MaxDelta at most, yet realNow takes the full time
        // below, so the rest is not made up later.
        double real = std::clamp(elapsed - realNow, 0.0, double(Time::MaxDelta));
        double game = real * scale;
        realNow = elapsed;
        now += game;
        realDelta = float(real);
        delta = float(game);
        fixedDue += game;
        ++frame;
    }
};

World* current = nullptr;
FrameClock frameClock;

TimeSource& Source() {
    static MachineTime machine; // for what runs without a world
    return frameClock.source ? *frameClock.source : machine;
}

std::string Describe(const Tracked* source) {
    auto* component = dynamic_cast<const Component*>(source);
    auto* object = component ? &component->Object() : dynamic_cast<const SceneObject*>(source);
    if (!object) return {};
    std::string path = object->Path();
    return component && !component->Class().Name().empty() ? path + " (" + component->Class().Name() + ")" : path;
}

}

struct World::Data {
    std::vector<std::unique_ptr<FrameSystem>> systems;
    std::array<std::vector<FrameSystem*>, std::size_t(FrameStep::Count)> steps;
    std::vector<std::function<void()>> atFrameEnd;
    // Owned here until FreeReleased deletes them.
    std::vector<Tracked*> released;
};

World::World(std::shared_ptr<TimeSource> time) : _data(std::make_unique<Data>()) {
    if (current) throw std::logic_error("there is a world already");
    frameClock = FrameClock(std::move(time));
    current = this;
    // Made first, so it is destroyed last.
    System<ObjectTree>();
}

World::~World() {
    {
        CallScope scope;
        for (SceneObject* root : Scene::Roots())
            if (Ref<SceneObject> ref = root) root->DestroyNow();
        for (std::size_t i = _data->systems.size(); i-- > 0;)
            _data->systems[i]->OnWorldEnd();
        Workers::Stop();
        Workers::DropMessages();
    }
    // Needed when another scope still lives: the one above was not the outermost then and freed
    // nothing.
    FreeReleased();
    while (!_data->systems.empty()) {
        _data->systems.back().reset();
        _data->systems.pop_back();
    }
    // Cleared after the systems are gone, so that their destructors can still reach the world
    // through Get.
    current = nullptr;
    frameClock = FrameClock();
}

World& World::Get() {
    if (!current) throw std::logic_error("there is no world");
    return *current;
}

bool World::Exists() {
    return current != nullptr;
}

void World::RunFrame() {
    // The count is also above zero while a CallScope lives outside a frame, so this throws there
    // too.
    if (_calls > 0) throw std::logic_error("a frame cannot run inside another");
    if (waitsForPending) Workers::WaitForPending(patience);
    frameClock.Advance();
    CallScope scope;
    for (int step = 0; step < int(FrameStep::Count); ++step)
        RunStep(FrameStep(step));
}

void World::RunStep(FrameStep step) {
    _step = step;
    auto run = [&] {
        auto& systems = _data->steps[std::size_t(step)];
        // By index and with the size read anew, since a system may join this step while it runs
        // and the vector may move.
        for (std::size_t i = 0; i < systems.size(); ++i)
            Guarded(nullptr, "a system's step", [&] { systems[i]->OnStep(step); });
    };
    if (step == FrameStep::FixedStep) {
        // The step's length may change on the way.
        while (frameClock.fixedDue >= frameClock.fixedStep - Time::Rounding) {
            // Taken off before the run, at the length that was tested. With steps of 0.02 s and
            // 0.05 s due, two run and 0.01 s stays for the next frame.
            frameClock.fixedDue -= frameClock.fixedStep;
            run();
        }
        return;
    }
    if (step == FrameStep::Messages) Workers::DeliverMessages();
    run();
    if (step == FrameStep::Destroy) FreeReleased();
}

void World::Join(FrameStep step, FrameSystem& system) {
    _data->steps[std::size_t(step)].push_back(&system);
}

std::size_t World::NextSlot() {
    // Counts types, not systems: a type keeps its number in later worlds, where its slot is empty
    // until it is asked for.
    static std::size_t next = 0;
    return next++;
}

FrameSystem& World::Add(std::size_t slot, std::unique_ptr<FrameSystem> (*make)()) {
    // Runs before anything is stored: a system whose constructor asks for another is listed after
    // it, and so destroyed before it.
    auto system = make();
    if (_slots.size() <= slot) _slots.resize(slot + 1);
    _slots[slot] = system.get();
    _data->systems.push_back(std::move(system));
    return *_slots[slot];
}

void World::AtFrameEnd(std::function<void()> action) {
    if (_calls == 0) return action();
    _data->atFrameEnd.push_back(std::move(action));
}

void World::FreeAtFrameEnd(Tracked* released) noexcept {
    if (current && current->_calls > 0)
        current->_data->released.push_back(released);
    else
        delete released;
}

void World::FreeReleased() noexcept {
    // Destructors and actions may release more.
    while (!_data->atFrameEnd.empty() || !_data->released.empty()) {
        for (auto& action : std::exchange(_data->atFrameEnd, {}))
            Guarded(nullptr, "work at the frame's end", action);
        std::vector<Tracked*> batch = std::exchange(_data->released, {});
        for (Tracked* released : batch)
            delete released;
        batch.clear();
        // Skipped when destructors have released more, which the assignment would lose.
        if (_data->released.empty()) _data->released = std::move(batch); // for its room
    }
}

World::CallScope::CallScope() noexcept {
    if (current) ++current->_calls;
}

World::CallScope::~CallScope() {
    // The world may have ended inside this scope.
    if (!current) return;
    // The last one also frees, still as a call, so that what destructors release waits its turn.
    if (current->_calls == 1) current->FreeReleased();
    --current->_calls;
}

void LogException(const Tracked* source, std::string_view what) noexcept {
    try {
        std::string text;
        try {
            throw;
        } catch (const std::exception& error) {
            text = error.what();
        } catch (...) {
            text = "unknown exception";
        }
        std::string place = source ? Describe(source) : "";
        Log::Error("{}{}{}: {}", place, place.empty() ? "" : ", ", what, text);
    } catch (...) { // out of memory: nothing left to tell it with
    }
}

namespace Time {

float Delta() {
    return frameClock.delta;
}
float RealDelta() {
    return frameClock.realDelta;
}
double Now() {
    return frameClock.now;
}
double RealNow() {
    return frameClock.realNow;
}
int64_t Milliseconds() {
    // Reads the source at the call, so it moves within a frame and knows neither scale nor
    // MaxDelta. The small addend keeps a product like 289.9999999999 from being cut to 289.
    return int64_t((Source().Now() - frameClock.start) * 1000 + 1e-6);
}
Utc UtcNow() {
    if (!frameClock.source) return Source().UtcNow();
    // Counted from the date at the start by steady time, so setting the calendar back does not
    // move it, while a sleep does through start.
    return frameClock.startDate + std::chrono::milliseconds(Milliseconds());
}
int64_t FrameCount() {
    return frameClock.frame;
}
float Scale() {
    return frameClock.scale;
}
void SetScale(float scale) {
    frameClock.scale = std::max(scale, 0.0f);
}
float FixedStep() {
    return frameClock.fixedStep;
}

void Skip(double seconds) {
    // All three move together: the next Advance sees no extra elapsed time, so neither delta nor
    // the fixed steps get the skipped seconds.
    frameClock.start -= seconds;
    frameClock.realNow += seconds;
    frameClock.now += seconds;
}

void MoveCalendar(double seconds) {
    frameClock.calendarMoved += seconds;
}

void SetFixedStep(float seconds) {
    // Written this way round to refuse NaN as well. A step of zero would keep the loop in RunStep
    // from ending.
    if (!(seconds > 0)) throw std::invalid_argument("a fixed step takes time");
    frameClock.fixedStep = seconds;
}

}

}
