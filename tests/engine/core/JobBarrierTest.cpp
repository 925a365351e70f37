/*
 * Verifies that jobs waiting at the barrier resume once each registered task has been
 * unregistered, and that a long wait is logged. Tasks are counted per signal type, while the
 * waiting jobs are routines that the fixture's owner runs.
 */
#include "engine/core/spin/JobBarrier.h"

#include "engine/core/signals/Job.h"
#include "engine/core/signals/Slot.h"
#include "tests/Fixture.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

class JobBarrierTest : public WorldTest {
protected:
    RoutineHandle Wait() { return StartRoutine(owner, barrier.Wait(SignalType::Of<Job::GameResultSignal>())); }

    SignalType reels = SignalType::Of<Slot::GameResultSignal>(), wins = SignalType::Of<Slot::DisplayWinsSignal>();
    JobBarrier barrier;
    Owner owner;
};

TEST_F(JobBarrierTest, HoldsEveryJobUntilNoTaskIsLeft) {
    barrier.UnRegister(reels); // does not count for the next one
    barrier.Register(reels);
    barrier.Register(reels);
    barrier.Register(wins);
    // Three jobs wait, but a stopped routine must leave the list, so two remain. "reels" was
    // registered twice and is still outstanding after one UnRegister, whereas "wins" is done.
    auto first = Wait(), second = Wait(), stopped = Wait();
    Frames(2);
    barrier.UnRegister(reels);
    barrier.UnRegister(wins);
    stopped.Stop();
    Frames(2);
    EXPECT_TRUE(first.IsRunning());
    EXPECT_EQ(barrier.WaitingJobs().size(), 2u);
    EXPECT_TRUE(barrier.IsOutstanding<Slot::GameResultSignal>());
    EXPECT_FALSE(barrier.IsOutstanding<Slot::DisplayWinsSignal>());

    barrier.UnRegister(reels);
    Frames(1);
    EXPECT_FALSE(first.IsRunning() || second.IsRunning());
    EXPECT_TRUE(barrier.WaitingJobs().empty());
}

TEST_F(JobBarrierTest, NamesWhatHoldsAJobForLong) {
    Log::Capture log;
    barrier.Register(reels);
    barrier.Register(reels);
    Advance(1);
    auto job = Wait();
    // The job starts waiting at second 1, so this is a wait of only 9 seconds and the log stays
    // empty. The limit of 10 is reached at second 11, which is the age the message gives for the
    // two tasks registered at 0.
    Advance(9);
    EXPECT_EQ(log.Text(), "");
    Advance(1.1);
    EXPECT_TRUE(log.Has("Job.GameResultSignal has waited 10 s for Slot.GameResultSignal x2 (11.0 s)")) << log.Text();
}
