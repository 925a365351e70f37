/*
 * Tests how a skeleton plays animations, on a small rig that is written as JSON text. The fixture
 * reads the rig once, gives it to a skeleton and notes the top of its bounds at rest. The tests
 * then play, queue, delay and clear animations on numbered tracks and read the result from the
 * bounds, the current entry, a log that completion handlers write to, and the vertices that the
 * renderer collects. Time passes by whole frames of the world, or by calling the skeleton's own
 * Advance. The last test counts allocations through the sanitizer's hooks, so it needs a build
 * with that allocator.
 */
#include "runtime/animation/Skeleton.h"
#include "runtime/animation/AnimationPlayer.h"
#include "runtime/animation/Animator.h"
#include "runtime/draw/Renderer.h"
#include "runtime/templates/Template.h"
#include "tests/Fixture.h"
#include "tests/runtime/animation/AnimationFields.h"

#include <sanitizer/allocator_interface.h>

using namespace Tests;

namespace {

// Grows from the moment the hook is installed and is not reset, so a test has to compare two
// readings.
int64_t allocations = 0;
// Runs inside of malloc, so it must not allocate: that would call the hook again.
void CountAllocation(const volatile void*, std::size_t) {
    ++allocations;
}

// An arm of two bones with a hand of two pictures, each 100 pixels in size.
constexpr std::string_view Arm = R"({
    "size": [300, 100],
    "bones": { "arm": { "position": [100, 0] }, "hand": { "in": "arm", "position": [100, 0] } },
    "slots": { "hand": { "pictures": { "open": "ball-gold", "shut": "ball-red" } }, "shade": { "sprite": "ball-blue", "bone": "root" } },
    "animations": {
        "wave": { "ease": "Linear", "move": { "arm": { "rotation": [[0, 0], [1, 90]] } } },
        "grab": { "length": 1, "move": { "hand": { "picture": [[0, "open"], [0.5, "shut"]] } } },
        "drop": { "length": 0.5, "move": { "hand": { "picture": null } } } }
})";

struct SkeletonTest : WorldTest {
    SceneObject& object = SceneObject::Create("Arm");
    // Must stay below object, which has to exist before the skeleton is added to it.
    Skeleton& skeleton = object.Add<Skeleton>();
    Asset<SkeletonData> data;
    std::vector<std::string> log;

    static Asset<SkeletonData> Read(std::string_view text) {
        JsonReader reader;
        return SkeletonData::Read(Json::Parse(text, true), reader);
    }
    // The function keeps its own copy of the text but points to the fixture, so it must not
    // outlive the test.
    std::function<void()> Note(std::string text) {
        return [this, text] { log.push_back(text); };
    }
    // Stands for the pose in these tests: the arm lies along x at first, and turning it towards 90
    // degrees lifts the hand, which raises the upper edge.
    float Top() const { return skeleton.LocalBounds().max.y; }
    float Resting() const { return _resting; }
    void SetUp() override {
        static const Asset<SkeletonData> shared = Read(Arm); // its pictures take longest
        data = shared;
        skeleton.SetData(data);
        // Measured after SetData and before anything plays, so it is the height of the setup pose.
        _resting = Top();
    }
    float _resting = 0;
};

}

TEST_F(SkeletonTest, HiddenOnesHoldTheirStartingAnimationAndHaveBounds) {
    std::vector<std::string> problems;
    Template arm("arm", Json::Parse(R"({ "active": false, "Skeleton": { "animation": "wave", "loop": false } })"),
                 problems);
    auto& fields = *arm.Root().Get<Skeleton>();
    // The data goes into the template before the copy is made, so the copy has to find its
    // starting animation by itself.
    fields.SetData(data);
    SceneObject& copy = Instantiate(arm);
    auto& hidden = *copy.Get<Skeleton>();
    // The copy is inactive and no frame has run yet, but its entry and its bounds must be there
    // already.
    ASSERT_TRUE(hidden.Current(0));
    EXPECT_EQ(hidden.Current(0)->Name(), "wave");
    EXPECT_FALSE(hidden.Current(0)->IsLooping());
    EXPECT_GT(hidden.LocalBounds().Width(), 2);
    float width = hidden.LocalBounds().Width();
    // With a rect the same bounds count in pixels, 100 to the unit: a width of 3 becomes 300.
    copy.SetRect({});
    EXPECT_FLOAT_EQ(hidden.LocalBounds().Width(), width * 100) << "reference pixels on a canvas";
    hidden.Advance(1);
    EXPECT_GT(hidden.LocalBounds().max.y, 1) << "it can be posed while hidden";
}

TEST_F(SkeletonTest, LoopsGoOnForWeeks) {
    skeleton.Play(0, "wave", true);
    // These are 2,592,000 seconds, where neighbouring floats lie 0.25 apart, so one growing float
    // would swallow steps of 1/60. The jump is a whole number of one-second rounds and the 30
    // steps add half a second, hence 0.5 below.
    skeleton.Advance(30 * 24 * 3600);
    for (int frame = 0; frame < 30; ++frame)
        skeleton.Advance(1 / 60.0f);
    EXPECT_NEAR(skeleton.Current(0)->TimeInRound(), 0.5, 0.01);
}

TEST_F(SkeletonTest, TracksPlayQueueAndComplete) {
    EXPECT_EQ(skeleton.Current(0), nullptr);
    skeleton.Play(0, "wave", false).OnComplete(skeleton, Note("wave"));
    skeleton.Queue(0, "grab", true).OnComplete(skeleton, Note("grab"));
    Advance(0.5);
    EXPECT_GT(Top(), Resting());
    EXPECT_TRUE(log.empty());
    Advance(0.5);
    EXPECT_EQ(log, std::vector<std::string>{"wave"});
    EXPECT_EQ(skeleton.Current(0)->Name(), "grab");
    // Two rounds of "grab", one second each, add two lines to the one from "wave".
    Advance(2);
    EXPECT_EQ(log.size(), 3u) << "each round of a loop";

    // Looping ends a quarter into the third round. The next quarter completes nothing, the rest of
    // the round brings the fourth line, and the remaining time brings no more.
    Advance(0.25);
    skeleton.Current(0)->SetLoop(false);
    Advance(0.25);
    EXPECT_EQ(log.size(), 3u) << "the round under way goes on";
    Advance(3);
    EXPECT_EQ(log.size(), 4u);

    log.clear();
    SkeletonEntry& late = skeleton.Play(0, "wave", true);
    // Half a second is left of "wave", and at double speed that takes 0.25 seconds.
    late.SetTime(0.5f);
    late.SetSpeed(2);
    late.OnComplete(skeleton, Note("late"));
    Advance(0.25);
    EXPECT_EQ(log.size(), 1u);

    Ref<SkeletonEntry> replaced = &skeleton.Play(0, "wave", false);
    // The handler replaces the very entry that is calling it. The new animation must stay, and the
    // Ref shows that the old entry is gone afterwards.
    replaced->OnComplete(skeleton, [&] { skeleton.Play(0, "grab", false); });
    Advance(1);
    EXPECT_EQ(skeleton.Current(0)->Name(), "grab") << "replaced by its own handler";
    EXPECT_FALSE(replaced);

    Log::Capture errors;
    // An unknown name still gives an entry to attach a handler to. It completes within a frame and
    // logs an error.
    skeleton.Play(0, "missing", true).OnComplete(skeleton, Note("missing"));
    Frames();
    EXPECT_EQ(log.back(), "missing") << "nobody waits for ever";
    EXPECT_TRUE(errors.Has("missing"));
}

TEST_F(SkeletonTest, DelaysAndClearedTracksKeepThePose) {
    skeleton.Play(0, "wave", false).SetDelay(0.5f);
    // The delay uses up this half second; the next one turns the arm to 45 degrees.
    Advance(0.5);
    EXPECT_NEAR(Top(), Resting(), 1e-4);
    Advance(0.5);
    float top = Top();
    EXPECT_GT(top, Resting());
    // Clearing only stops the tracks. The pose stays until SetToSetupPose puts it back.
    skeleton.ClearAll();
    Frames(2);
    EXPECT_EQ(Top(), top);
    skeleton.SetToSetupPose();
    EXPECT_NEAR(Top(), Resting(), 1e-4);
    skeleton.Queue(0, "wave", false, 0.5f);
    Advance(0.5);
    EXPECT_NEAR(Top(), Resting(), 1e-4);
    // Setting the time does not pose the bones; the update below does, even with no time passing.
    // It shows 90 degrees, which is higher than the 45 noted in top.
    skeleton.Play(0, "wave", false).SetTime(1);
    EXPECT_NEAR(Top(), Resting(), 1e-4);
    skeleton.Advance(0);
    EXPECT_GT(Top(), top) << "a zero-time update shows the pose";
}

TEST_F(SkeletonTest, UpperTracksLieOverLowerOnes) {
    skeleton.Play(0, "wave", false).SetTime(1);
    skeleton.Advance(0);
    float top = Top();
    // Its null picture empties the hand's slot, so only the shade at the root counts for the
    // bounds. Clearing track 5 lets the pose of track 0 show again.
    skeleton.Play(5, "drop", false);
    skeleton.Advance(0);
    EXPECT_LT(Top(), top) << "the hand is gone";
    skeleton.Clear(5);
    skeleton.Advance(0);
    EXPECT_EQ(Top(), top);
}

TEST_F(SkeletonTest, FadesFromOneAnimationToTheNext) {
    // The two positions are 200 pixels, or 2 units, apart and the mix lasts 0.5 seconds, so after
    // 0.25 seconds the centre has risen by 1.
    auto mixed = Read(R"({ "mix": 0.5, "bones": { "b": {} }, "slots": { "b": { "sprite": "ball-gold" } },
        "animations": { "low": { "move": { "b": { "position": 0 } } }, "high": { "move": { "b": { "position": [0, 200] } } } } })");
    skeleton.SetData(mixed);
    float middle = skeleton.LocalBounds().Center().y;
    skeleton.Play(0, "low", true);
    Frames();
    skeleton.Play(0, "high", true);
    Advance(0.25);
    EXPECT_NEAR(skeleton.LocalBounds().Center().y, middle + 1, 0.01);
    Advance(0.5);
    EXPECT_NEAR(skeleton.LocalBounds().Center().y, middle + 2, 0.01);
}

TEST_F(SkeletonTest, DisabledOnesShowTheirLastPoseAndInvisibleOnesGoOn) {
    auto drawn = [] { return Renderer::Get().Collect().vertices; };
    int full = drawn();
    // Two slots show a picture, the hand and the shade, with four vertices each.
    EXPECT_EQ(full, 8);
    skeleton.Play(0, "wave", false);
    Advance(0.5);
    // Disabling stops time for the skeleton but not its drawing; hiding, further down, does the
    // opposite.
    skeleton.SetEnabled(false);
    float top = Top();
    Advance(0.5);
    EXPECT_EQ(Top(), top);
    EXPECT_EQ(drawn(), full);
    object.SetActive(false);
    EXPECT_EQ(drawn(), 0);
    object.SetActive(true);
    EXPECT_EQ(drawn(), full);
    skeleton.SetEnabled(true);
    skeleton.SetVisible(false);
    EXPECT_EQ(drawn(), 0);
    Advance(0.25);
    EXPECT_GT(Top(), top);
    skeleton.DestroyNow();
    EXPECT_EQ(drawn(), 0);
}

TEST_F(SkeletonTest, SteadyFramesAskForNoMemory) {
    // Static, so that repeating the test in one process does not install the hook twice and count
    // double. The call returns 0 when it fails.
    static const bool counts = __sanitizer_install_malloc_and_free_hooks(CountAllocation, [](auto*) {}) > 0;
    ASSERT_TRUE(counts);
    JsonReader reader;
    constexpr std::string_view turn =
        R"({ "loop": true, "move": { "": { "rotation": [[0, 0], [1, 360]], "alpha": [[0, 1], [0.3, 0]] } } })";
    AnimationPlayerFields::ClipOf(object.Add<AnimationPlayer>()) =
        AnimationClip::Read("turn", Json::Parse(turn), reader);
    object.Get<AnimationPlayer>()->Play();
    // Doubled braces come out as single ones, and {0} puts the same clip into both states. A goes
    // on to B when its clip ends, and B fades back, so the run covers transitions too.
    auto states = fmt::format(
        R"({{ "states": {{ "A": {{ "clip": {0}, "then": "B" }}, "B": {{ "clip": {0}, "to": {{ "A": {{ "after": 0.5, "fade": 0.2 }} }} }} }} }})",
        turn);
    AnimatorFields::ControllerOf(object.Add<Animator>()) = AnimationController::Read(Json::Parse(states), reader);
    skeleton.Play(0, "wave", true);
    skeleton.Play(5, "grab", true);
    auto run = [&] {
        Advance(3);
        Renderer::Get().Collect();
    };
    // The first run may allocate while buffers grow to their size; only the second has to do
    // without.
    run();
    int64_t before = allocations;
    // Shows that the hook counts at all; otherwise a difference of 0 would prove nothing.
    EXPECT_GT(before, 0);
    run();
    EXPECT_EQ(allocations - before, 0);
}
