/*
 * Checks routines, timers, results that arrive later and work on other threads, by running frames
 * and comparing what was said in between. The routines and callbacks append to a string, and
 * Take() empties it, so a comparison covers only what came since the last one. Small coroutines
 * such as Waiting and One wrap the wait under test, while Inner and Outer show in which order
 * nested ones end. The final test makes its own world and ends it with work still under way.
 */
#include "runtime/core/Routine.h"
#include "runtime/core/Async.h"
#include "runtime/core/TimeSkip.h"
#include "tests/Fixture.h"

#include <thread>

using namespace Tests;

namespace {

class RoutineTest : public WorldTest {
public:
    // What happened since the last call.
    std::string Take() { return std::exchange(said, {}); }
    auto Say(std::string word) {
        return [this, word] { said += word; };
    }

    // Declared before the owner and so destroyed after it: routines that end with the owner can
    // still write their last words here.
    std::string said;
    Owner owner;
};

struct Farewell { // says so when a routine's locals end
    std::string* said;
    std::string word;
    ~Farewell() { *said += word; }
};

// The parameters are taken by value because they must outlive the call: a coroutine keeps copies
// of them in its frame, whereas a reference would still point outside.
Routine Waiting(std::string* said, std::string word, std::function<Routine()> wait) {
    *said += word + "(";
    co_await wait();
    *said += word + ")";
}

template <class W>
Routine One(W wait) {
    co_await std::move(wait);
}

Routine Nothing() {
    co_return;
}

}

TEST_F(RoutineTest, WaitsEndInTheRightFrame) {
    bool open = false;
    struct Case {
        std::string_view what;
        std::function<Routine()> wait;
        // Frames that pass before the end: 0 means inside StartRoutine, -1 not within the 20 that
        // the loop allows.
        int frames;
    };
    const Case cases[] = {
        {"nothing", [] { return Nothing(); }, 0},
        {"NextFrame", [] { return One(NextFrame()); }, 1},
        {"Frames(3)", [] { return One(Runtime::Frames(3)); }, 3},
        {"Seconds(0)", [] { return One(Seconds(0)); }, 1},
        {"Seconds(0.1), game time at double speed", [] { return One(Seconds(0.1)); }, 3},
        {"RealSeconds(0.1)", [] { return One(RealSeconds(0.1)); }, 6},
        {"EndOfFrame", [] { return One(EndOfFrame()); }, 1},
        {"Until it holds already", [] { return One(Until([] { return true; })); }, 1},
        {"Until it will hold", [&] { return One(Until([&] { return open; })); }, 4},
        {"one nested in one", [] { return One(One(One(NextFrame()))); }, 1},
        {"a thing that is there", [] { return One(Async<int>::Source().Result()); }, -1},
    };
    // A frame now gives twice as much game time as real time, so 0.1 s takes 3 frames by the one
    // and 6 by the other.
    Time::SetScale(2);
    for (auto& [what, wait, frames] : cases) {
        open = false;
        auto handle = StartRoutine(owner, Waiting(&said, "", wait));
        int count = 0;
        for (; handle.IsRunning() && count < 20; ++count) {
            // Opened just before the fourth frame, which is where Until finds it, hence the 4 in
            // the table.
            open = count >= 3;
            Frames();
        }
        EXPECT_EQ(count, frames < 0 ? 20 : frames) << what;
        handle.Stop();
        EXPECT_FALSE(handle.IsRunning());
    }
    Time::SetScale(0);
    auto paused = StartRoutine(owner, One(Seconds(0.01)));
    Frames(10);
    EXPECT_TRUE(paused.IsRunning());
}

namespace {

Routine EndsOfFrames(std::string* said) {
    for (int i = 0; i < 3; ++i) {
        // A wait that begins at the end of a frame lasts until the end of the next. Otherwise all
        // three numbers would come from frame 1.
        co_await EndOfFrame();
        *said += std::to_string(Time::FrameCount());
    }
}

}

TEST_F(RoutineTest, EndsOfFrames) {
    StartRoutine(owner, EndsOfFrames(&said));
    Frames(5);
    EXPECT_EQ(Take(), "123") << "one a frame";
}

TEST_F(RoutineTest, ThoseThatWaitTogetherGoOnInTheOrderStarted) {
    bool open = false;
    auto wait = [&] { return One(Until([&] { return open; })); };
    for (auto word : {"a", "b", "c"})
        StartRoutine(owner, Waiting(&said, word, wait));
    EXPECT_EQ(Take(), "a(b(c(");
    Frames(2);
    open = true;
    // Nothing goes on at the moment the condition changes, as it is looked at again only in the
    // next frame.
    EXPECT_EQ(Take(), "");
    Frames();
    EXPECT_EQ(Take(), "a)b)c)");
}

namespace {

Routine Fails(int frames) {
    // With 0 the exception is thrown before any wait, so it already reaches the awaiting routine
    // inside StartRoutine.
    if (frames > 0) co_await Runtime::Frames(frames);
    throw std::runtime_error("broken");
}

Routine Catches(std::string* said, int frames) {
    try {
        co_await Fails(frames);
    } catch (const std::exception& error) {
        *said += error.what();
    }
    for (int i = 0; i < 100'000; ++i)
        co_await Nothing(); // a loop takes no stack
    *said += "!";
}

}

TEST_F(RoutineTest, ExceptionsReachWhoAwaits) {
    for (int frames : {0, 2}) {
        StartRoutine(owner, Catches(&said, frames));
        Frames(frames);
        EXPECT_EQ(Take(), "broken!");
    }
    Log::Capture log;
    auto& object = SceneObject::Create("object");
    // Nobody awaits these two, so their exceptions go to the log under the owner's name, and the
    // routine started after them is not disturbed.
    StartRoutine(object, Fails(1));
    StartRoutine(object, One(Until([]() -> bool { throw std::runtime_error("no answer"); })));
    StartRoutine(owner, Waiting(&said, "other", [] { return One(NextFrame()); }));
    Frames();
    EXPECT_TRUE(log.Has("object, routine: broken")) << log.Text();
    EXPECT_TRUE(log.Has("object, routine: no answer")) << log.Text();
    EXPECT_EQ(Take(), "other(other)");
}

namespace {

// act runs in a step of the inner routine while the outer one waits for it. Once stopped, the step
// still runs up to its next co_await, and there the locals end from the inside outwards.
Routine Inner(std::string* said, std::function<void()> act) {
    Farewell farewell{said, "inner ends "};
    co_await NextFrame();
    act();
    *said += "goes on to its next wait ";
    co_await NextFrame();
    *said += "never";
}
Routine Outer(std::string* said, std::function<void()> act) {
    Farewell farewell{said, "outer ends "};
    co_await Inner(said, act);
    *said += "never";
}

}

// A step that waits may stop everything: by its handle, its owner, or with the world.
TEST_F(RoutineTest, StoppingFromInside) {
    RoutineHandle handle;
    std::shared_ptr<Owner> service;
    struct Case {
        std::string_view what;
        std::function<void()> act;
    };
    for (auto& [what, act] : {
             // handle is captured by reference and set only when StartRoutine returns. That is
             // early enough, because act comes after a NextFrame.
             Case{"by its handle", [&] { handle.Stop(); }},
             Case{"all of the owner", [&] { StopRoutines(*service); }},
             Case{"the owner lets go", [&] { service->EndOwned(); }},
             Case{"the owner is released", [&] { service.reset(); }},
         }) {
        service = MakeOwner<Owner>();
        handle = StartRoutine(*service, Outer(&said, act));
        // Belongs to the fixture's owner, so it survives the stop and adds the closing bracket
        // last.
        auto after = StartRoutine(owner, Waiting(&said, "", [&] { return One(handle.Done()); }));
        Take();
        Frames();
        EXPECT_EQ(Take(), "goes on to its next wait inner ends outer ends )") << what << ": who waits for it goes on";
        EXPECT_FALSE(handle.IsRunning());
        EXPECT_FALSE(after.IsRunning());
    }
}

TEST_F(RoutineTest, StoppingAWaiterLeavesASeparateRoutineAlone) {
    auto step = StartRoutine(owner, Waiting(&said, "step", [] { return One(Runtime::Frames(2)); }));
    // Done() waits for a routine without taking it over, so stopping the waiter leaves the step
    // running, unlike an Inner that is awaited by its Outer.
    auto waiter = StartRoutine(owner, One(step.Done()));
    waiter.Stop();
    auto late = StartRoutine(owner, Waiting(&said, "late", [&] { return One(step.Done()); }));
    auto& component = SceneObject::Create("object");
    StartRoutine(component, Waiting(&said, "gone", [] { return One(Runtime::Frames(2)); }));
    Take();
    component.SetActive(false);
    Frames();
    // The routine that says "gone" would end in the second frame, so its object has to be
    // destroyed before that.
    component.DestroyNow();
    Frames();
    EXPECT_EQ(Take(), "step)late)");
    EXPECT_FALSE(late.IsRunning());

    World::CallScope scope; // what is released stays in memory
    auto service = MakeOwner<Owner>();
    Owner& released = *service;
    // An owner that has been released takes no new routines: the handle comes back already ended.
    service.reset();
    EXPECT_FALSE(StartRoutine(released, One(NextFrame())).IsRunning());
}

namespace {

// load is called anew on each turn. If a failure arrived inside the call, this loop would spin
// without ever leaving the frame, which is why failures are held back to a later one.
Routine Loads(std::string* said, std::function<Async<std::string>()> load) {
    for (;;) {
        try {
            *said += co_await load();
            co_return;
        } catch (const AsyncError& error) {
            *said += error.what();
        }
    }
}

}

TEST_F(RoutineTest, LoadsArriveOnceAndFailuresNeverAtOnce) {
    Async<std::string>::Source slow, ready, broken;
    StartRoutine(owner, Loads(&said, [&] { return slow.Result(); }));
    slow.Result().Then(owner, [&](const std::string& value) { said += value + "1 "; });
    slow.Result().Then(owner, [&](const std::string& value) { said += value + "2 "; });
    {
        Owner gone;
        slow.Result().Then(gone, [&](const std::string&) { said += "never"; });
    }
    auto& object = SceneObject::Create("object");
    slow.Result().Then(object, [](const std::string&) { throw std::runtime_error("unwanted"); });
    slow.Result().Then(owner, [&](const std::string&) { said += "3 "; });
    Log::Capture log;
    // Handlers run inside Succeed in the order they were added, and one that throws does not cost
    // the next its turn. The waiting routine goes on only in the next frame, and the second
    // Succeed changes nothing.
    slow.Succeed("slow");
    slow.Succeed("again");
    EXPECT_TRUE(log.Has("object, what waited for a result: unwanted")) << log.Text();
    EXPECT_EQ(Take(), "slow1 slow2 3 ");
    Frames();
    EXPECT_EQ(Take(), "slow");

    ready.Succeed("ready");
    StartRoutine(owner, Loads(&said, [&] { return ready.Result(); }));
    EXPECT_EQ(Take(), "ready") << "inside the call";

    broken.Fail(AsyncError::Kind::Network, "broken ");
    auto retry = StartRoutine(owner, Loads(&said, [&] { return broken.Result(); }));
    broken.Result().Then(owner, {}, [&](const AsyncError& error) { said += error.what(); });
    EXPECT_EQ(Take(), "") << "who retries from the handler must not hang";
    // Two frames give three messages: the routine tries again and hears one in each frame, the
    // handler hears one in all.
    Frames(2);
    EXPECT_EQ(Take(), "broken broken broken ");
}

TEST_F(RoutineTest, WorkersAnswerInTheNextFrameInOrder) {
    StartRoutine(owner, Loads(&said, [] { return OnWorker("a number", [] { return std::string("worked"); }); }));
    OnWorker("a fault", []() -> int {
        throw AsyncError(AsyncError::Kind::Broken, " fault");
    }).Then(owner, {}, [this](const AsyncError& error) { said += error.what(); });
    PostToMain([this] {
        said += "first ";
        // Posted from within a posted call, so it waits for the frame after.
        PostToMain(Say("next frame"));
    });
    EXPECT_EQ(Take(), "");
    Frames();
    auto first = Take();
    // The handler of the fault and the posted call may come in either order, depending on how soon
    // the worker is done. The routine goes on after both.
    EXPECT_TRUE(first == "first  faultworked" || first == " faultfirst worked") << first;
    Frames();
    EXPECT_EQ(Take(), "next frame");
}

TEST_F(RoutineTest, ALaneFinishesItsJobsInOrderWhileMoreCome) {
    struct Square : WorkerLane::Job {
        Square(int number, std::vector<int>& finished) : number(number), finished(finished) {}
        void Work() noexcept override {
            number *= number;
            std::this_thread::yield(); // the main thread finishes some meanwhile
        }
        void Finish() override { finished.push_back(number); }
        int number;
        std::vector<int>& finished;
    };
    std::vector<int> finished, expected;
    // Declared after the vectors, so the lane is gone before the results its jobs refer to.
    WorkerLane lane("squares");
    // If frames waited for the jobs, the lane would be empty after each batch and would never get
    // new ones while it still works. For the last two frames the waiting is back on, so that all
    // 5000 results are in.
    world.waitsForPending = false;
    for (int i = 0; i < 5000; ++i) {
        expected.push_back(i * i);
        lane.Run(std::make_unique<Square>(i, finished));
        if (i % 100 == 0) Frames(10);
    }
    world.waitsForPending = true;
    Frames(2);
    EXPECT_EQ(finished, expected);
}

TEST_F(RoutineTest, AFrameNamesWhatNeverArrives) {
    // Counts as under way for as long as it lives. The frame gives up when its patience ends and
    // names both, in the order they were made.
    World::Pending lost("the letter"), late("the answer");
    world.patience = 0.01;
    try {
        Frames();
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_STREQ(error.what(), "still under way after 0.01 s: the letter, the answer");
    }
}

TEST_F(RoutineTest, Timers) {
    struct Case {
        std::string_view what;
        std::function<TimerHandle()> start;
        std::string_view ticks; // number of them in each frame of 0.1 s, at half speed
    };
    int frame = 0;
    auto tick = [&] { said += "x"; };
    Time::SetScale(0.5f);
    // A frame is 0.1 s of real time and 0.05 s of game time. So 0.2 s takes two frames or four,
    // and an interval of 0.02 s falls due 2.5 times a frame, which comes out as 2 and 3 in turn.
    for (auto& [what, start, ticks] : {
             Case{"after 0.2 s", [&] { return After(owner, 0.2, tick); }, "000100"},
             Case{"after 0.2 s real time", [&] { return After(owner, 0.2, tick, TimeKind::Real); }, "010000"},
             Case{"at once still means later", [&] { return After(owner, 0, tick); }, "100000"},
             Case{"less than at once", [&] { return After(owner, -1, tick); }, "100000"},
             Case{"every 0.1 s", [&] { return Every(owner, 0.1, tick); }, "010101"},
             Case{"the first at once", [&] { return Every(owner, 0.1, tick, TimeKind::Game, true); }, "110101"},
             Case{"catches up", [&] { return Every(owner, 0.02, tick); }, "232323"},
             Case{"every frame", [&] { return Every(owner, 0, tick); }, "111111"},
             Case{"when it holds",
                  [&] {
                      return When(
                          owner, [&] { return frame >= 2; }, tick);
                  },
                  "001000"},
         }) {
        auto timer = start();
        std::string counts;
        for (frame = 0; frame < 6; ++frame) {
            Frames(1, 0.1);
            counts += std::to_string(Take().size());
        }
        EXPECT_EQ(counts, ticks) << what;
        timer.Stop();
        EXPECT_FALSE(timer.IsRunning());
    }
    // Several ticks are due within one frame here, and stopping at the first must drop the rest.
    TimerHandle self = Every(owner, 0.001, [&] { said += "once", self.Stop(); });
    Frames(2);
    EXPECT_EQ(Take(), "once") << "stopped from inside";
}

TEST_F(RoutineTest, PausedAndLongFramesCountOnce) {
    auto utc = Time::UtcNow();
    Frames(1, 3600);
    // With an hour in one frame the step for the game is cut to MaxDelta, while the real clock,
    // the calendar and the milliseconds count the whole of it.
    EXPECT_FLOAT_EQ(Time::Delta(), Time::MaxDelta) << "after a phone call nothing jumps";
    EXPECT_NEAR(Time::RealNow(), 3600, 1e-6);
    EXPECT_EQ(Time::UtcNow() - utc, std::chrono::hours(1));
    EXPECT_EQ(Time::Milliseconds(), 3'600'000);
}

TEST_F(RoutineTest, RealTimeGoesOnInSleepAndNeverBack) {
    Frames();
    const Utc utc = Time::UtcNow();
    std::string rang;
    After(
        owner, 3600, [&] { rang += "real "; }, TimeKind::Real);
    After(owner, 3600, [&] { rang += "game "; });
    // A calendar that jumps ahead counts as real time gone by, so the real timer rings and the
    // game timer does not.
    Time::MoveCalendar(8 * 3600); // the computer has slept
    Frames();
    EXPECT_EQ(rang, "real ");
    Time::MoveCalendar(-30 * 86'400); // somebody has set its clock
    Frames(1, 1);
    // The 30 days back are ignored. 8 hours and 1 second remain, and rounding takes away the short
    // frame in between.
    EXPECT_EQ(std::chrono::round<std::chrono::seconds>(Time::UtcNow() - utc), std::chrono::seconds(8 * 3600 + 1));
}

namespace {

// Starts new work in each of its callbacks, even while it is being disabled and destroyed. The
// string goes with the component, so the routines have to end before it, or their locals would
// write to freed memory.
struct Restless : Component {
    void Awake() override { Everything(); }
    void OnDisable() override { Everything(); }
    void OnDestroy() override { Everything(); }
    void Everything() {
        StartRoutine(Outer(&said, [] {}));
        Every(*this, 0.01, [] {});
        OnWorker("job", [] { return 1; }).Then(*this, [](int) {});
        PostToMain([ref = Ref<Restless>(this)] { ref->Object(); });
    }
    std::string said;
};

}

TEST(WorldEnd, EndsWithEverythingRunning) {
    for (int frames : {0, 1, 5}) {
        auto time = std::make_shared<TestTime>();
        std::string said;
        auto world = std::make_unique<World>(time);
        auto service = MakeOwner<Owner>();
        // The service outlives the world, so at the check below these routines cannot have been
        // ended by their owner. After one frame the second Outer, started from within the first,
        // is waiting as well.
        StartRoutine(*service, Outer(&said, [&] { StartRoutine(*service, Outer(&said, [] {})); }));
        SceneObject::Create("object").Add<Restless>();
        for (int i = 0; i < frames; ++i)
            world->RunFrame();
        world.reset();
        EXPECT_TRUE(said.ends_with("outer ends ")) << said;
        EXPECT_FALSE(World::Exists());
    }
}
