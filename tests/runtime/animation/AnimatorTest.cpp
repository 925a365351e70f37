/*
 * Drives animators, single clips and sequences through small controllers written as JSON and
 * checks the pose, the state and the calls they produce. The fixture builds a door with a leaf
 * below it and gives the door's animator a default controller, which a test may replace with Give
 * before the first frame. Time passes through Frames and Advance, or through the Advance of a
 * single player, so angles and positions follow from the key frames by simple sums. A Listener on
 * the door records the calls that clips make. Later tests need an offscreen window, because how
 * often a loop is redrawn depends on what draws.
 */
#include "runtime/animation/Animator.h"
#include "runtime/animation/AnimationPlayer.h"
#include "runtime/animation/SequencePlayer.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/draw/Sway.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/CanvasGroup.h"
#include "tests/Fixture.h"
#include "tests/runtime/animation/AnimationFields.h"

using namespace Tests;

namespace {

class Listener : public Component {
public:
    std::vector<std::string> calls;
    void OnShow() { calls.push_back("OnShow"); }
    void SetAnimating(int value) { calls.push_back("SetAnimating " + std::to_string(value)); }
    // Switches off the object whose animator is making the call, so the animator has to cope with
    // being hidden in the middle of its own step.
    void Hide() {
        calls.push_back("Hide");
        Object().SetActive(false);
    }
    void OnIntroLeft() { calls.push_back("left Intro"); }
};
// The controllers and the sequence below name these methods in their text, either alone or with
// the component in front, as in "Listener.OnShow".
EXPOSE(Listener, Component, OnShow, SetAnimating, Hide, OnIntroLeft)

constexpr std::string_view Door = R"({
    "parameters": { "open": "trigger", "hide": "trigger", "IsReady": false, "Index": 0 },
    "states": {
        "Closed": { "to": { "Open": "open and not IsReady", "Wide": "open and IsReady", "Third": "Index > 2" } },
        "Open": { "clip": { "ease": "Linear", "move": { "Leaf": { "rotation": [[0, 0], [1, 90]] } },
                            "calls": [[0, "OnShow"], [1, "SetAnimating", 0]] }, "then": "Opened" },
        "Opened": { "clip": { "move": { "Leaf": { "rotation": 90 } } }, "to": { "Closed": { "when": "open", "fade": 1 } } },
        "Wide": { "clip": { "move": { "Leaf": { "scale": 2 } } } },
        "Third": {}
    },
    "any": { "Closed": "hide" },
    "layers": { "Glow": { "weight": 0, "states": {
        "Off": { "to": { "On": "open" } },
        "On": { "clip": { "move": { "": { "alpha": 0 } } } } } } }
})";

// The members are created in the order written: the door must exist before the leaf can become its
// child and before components are added to it. In the Door controller above, the leaf turns from 0
// to 90 degrees in one second, and the second layer fades the door itself.
struct AnimatorTest : WorldTest {
    SceneObject& door = SceneObject::Create("Door");
    SceneObject& leaf = SceneObject::Create("Leaf", &door);
    Listener& listener = door.Add<Listener>();
    SpriteRenderer& sprite = door.Add<SpriteRenderer>();
    Animator& animator = door.Add<Animator>();

    static Asset<AnimationController> Read(std::string_view text) {
        JsonReader reader;
        return AnimationController::Read(Json::Parse(text, true), reader);
    }
    static Asset<AnimationClip> ReadClip(std::string_view text) {
        JsonReader reader;
        return AnimationClip::Read("clip", Json::Parse(text, true), reader);
    }
    void SetUp() override { Give(Door); }
    // Goes through AnimatorFields because the controller is a field that templates normally fill.
    void Give(std::string_view controller) { AnimatorFields::ControllerOf(animator) = Read(controller); }
    float Angle() const { return leaf.LocalRotation().z; }
};

}

TEST_F(AnimatorTest, StatesFollowParametersAndClips) {
    // Set before the first frame, so 10 degrees is the pose that the animator has to give back
    // when no state moves the leaf any longer.
    leaf.SetLocalRotation(10);
    Frames();
    EXPECT_TRUE(animator.IsCurrentState("Closed"));
    EXPECT_EQ(Angle(), 10) << "a state without a clip moves nothing";

    animator.SetTrigger("open");
    Frames();
    EXPECT_EQ(animator.CurrentState(), "Open");
    EXPECT_FALSE(animator.GetBool("open")) << "used up";
    // Half of the linear second gives 45 degrees. The call at time 0 has been made, the one at
    // time 1 has not.
    Advance(0.5);
    EXPECT_NEAR(Angle(), 45, 0.01);
    EXPECT_EQ(listener.calls, std::vector<std::string>{"OnShow"});
    // Open ends here and "then" leads to Opened; the call at the very end of the clip must still
    // be made on the way out.
    Advance(0.5);
    EXPECT_EQ(animator.CurrentState(), "Opened");
    EXPECT_EQ(listener.calls, (std::vector<std::string>{"OnShow", "SetAnimating 0"}));

    // The way from Opened to Closed takes a fade of one second. Closed has no clip, so the leaf
    // goes from 90 back to its own 10, and half way is (90 + 10) / 2 = 50. The old state counts as
    // the current one until the fade is over.
    animator.SetTrigger("open");
    Frames();
    Advance(0.5);
    EXPECT_EQ(animator.CurrentState(), "Opened") << "while it fades";
    EXPECT_NEAR(Angle(), 50, 0.01) << "half way back to where it was before";
    Advance(0.5);
    EXPECT_EQ(animator.CurrentState(), "Closed");
    EXPECT_NEAR(Angle(), 10, 0.01);
    leaf.SetLocalRotation(20);
    Frames();
    EXPECT_EQ(Angle(), 20) << "what no animation moves is left alone";

    animator.SetBool("IsReady", true);
    animator.SetTrigger("open");
    Frames();
    EXPECT_EQ(animator.CurrentState(), "Wide");
    animator.SetTrigger("hide");
    animator.SetInt("Index", 3);
    // Two frames, as the way leads through Closed: "hide" goes there from any state, and Index 3 >
    // 2 then leads on to Third. Third has no clip, so the scale set by Wide is taken back.
    Frames(2);
    EXPECT_EQ(animator.CurrentState(), "Third");
    EXPECT_EQ(leaf.LocalScale(), Vec3(1, 1, 1));
}

TEST_F(AnimatorTest, HidingReturnsToTheDefaultAndTriggersWorkInTheCallThatShows) {
    // The last argument starts the clip half way, so one frame later the angle is just above 45.
    animator.Play("Open", Animator::AnyLayer, 0.5f);
    animator.SetBool("IsReady", true);
    animator.SetLayerWeight(1, 1);
    Frames();
    EXPECT_GT(Angle(), 45);
    // Checked without a frame in between: hiding itself must undo the pose and put state and
    // parameters back to their defaults.
    door.SetActive(false);
    EXPECT_EQ(Angle(), 0);
    EXPECT_EQ(animator.CurrentState(), "Closed");
    EXPECT_FALSE(animator.GetBool("IsReady"));

    // A trigger set while the door is hidden and one set just after it is shown must both last
    // until the next frame. Hiding at the end of each pass puts the animator back to Closed for
    // the next.
    for (bool before : {true, false}) {
        if (before) animator.SetTrigger("open");
        door.SetActive(true);
        if (!before) animator.SetTrigger("open");
        Frames();
        EXPECT_EQ(animator.CurrentState(), "Open") << before;
        door.SetActive(false);
    }

    door.SetActive(true);
    animator.Play("Open");
    Advance(0.5);
    animator.SetEnabled(false);
    float angle = Angle();
    Advance(0.5);
    EXPECT_EQ(Angle(), angle) << "a disabled one stands still";
    EXPECT_GT(angle, 0);
    door.SetActive(false);
    Frames();
    EXPECT_EQ(Angle(), 0) << "hiding counts for it too";
    door.SetActive(true);
    animator.SetEnabled(true);
    EXPECT_EQ(animator.CurrentState(), "Closed");
    animator.Play("Wide");
    Frames();
    // Rebind gives the scale back at once, with no frame needed.
    animator.Rebind();
    EXPECT_EQ(leaf.LocalScale().x, 1);
}

TEST_F(AnimatorTest, PosesAtOnceOnRequest) {
    // Play changes the state at once but not the pose, which waits for the next step. Advance(0)
    // takes that step without letting time pass.
    animator.Play("Wide");
    EXPECT_TRUE(animator.IsCurrentState("Wide"));
    EXPECT_EQ(leaf.LocalScale().x, 1);
    animator.Advance(0);
    EXPECT_EQ(leaf.LocalScale().x, 2);

    door.SetActive(false);
    // Starts at the end of the clip. Open ends at 90 degrees and Opened holds 90, so the angle is
    // the same on either side of that change.
    animator.Play("Open", 0, 1);
    animator.Advance(0);
    EXPECT_NEAR(Angle(), 90, 0.01) << "hidden ones too";
}

TEST_F(AnimatorTest, LayersLieOverEachOtherByWeight) {
    animator.SetTrigger("open"); // one trigger serves both layers
    Frames();
    // The second layer changes its state even at weight 0, but leaves no mark on the sprite.
    EXPECT_EQ(animator.CurrentState(1), "On");
    EXPECT_EQ(sprite.Alpha(), 1);
    // The layer's clip asks for alpha 0, so a weight of 0.25 takes a quarter away from the
    // sprite's own 1.
    animator.SetLayerWeight(1, 0.25f);
    Frames();
    EXPECT_FLOAT_EQ(sprite.Alpha(), 0.75f);
    animator.SetLayerWeight(1, 0);
    Frames();
    EXPECT_EQ(sprite.Alpha(), 1);
}

TEST_F(AnimatorTest, ClipsAreFoundAndReplacedByName) {
    EXPECT_EQ(animator.ClipLength("Open"), 1);
    EXPECT_FALSE(animator.ReplaceClip("Missing", nullptr));
    EXPECT_TRUE(animator.ReplaceClip(
        "Open", ReadClip(R"({ "move": { "Leaf": { "position": [[0, [0, 0]], [2, [4, 0]]] } } })")));
    EXPECT_EQ(animator.ClipLength("Open"), 2);
    door.SetActive(false);
    door.SetActive(true);
    // The new clip moves the leaf by 4 in two seconds, so after one second it stands at 2. An
    // angle of 0 shows that the turn of the replaced clip is gone.
    animator.Play("Open");
    Advance(1);
    EXPECT_NEAR(leaf.LocalPosition().x, 2, 0.01);
    EXPECT_EQ(Angle(), 0);
}

TEST_F(AnimatorTest, TellsWhenAStateIsLeftAndSurvivesWhatHandlersDo) {
    Give(R"({ "states": {
        "Intro": { "clip": { "length": 0.1 }, "then": "Main" },
        "Main": { "clip": { "move": { "Leaf": { "rotation": 30 } }, "calls": [[0.1, "Hide"]] } } } })");
    AnimatorFields::OnLeaveOf(animator, "Intro").Add(listener, [this] { listener.OnIntroLeft(); });
    // Intro lasts 0.1, which leaves Main at about 0.05, before its call at 0.1 is due.
    Advance(0.15);
    EXPECT_EQ(listener.calls, std::vector<std::string>{"left Intro"});
    EXPECT_EQ(Angle(), 30);
    // Main now calls Hide, which switches the door off while the animator is at work. Two calls in
    // all show that Hide ran once and that hiding did not report Intro as left again.
    Advance(0.5);
    EXPECT_EQ(listener.calls.size(), 2u);
    EXPECT_FALSE(door.IsActive());
    EXPECT_EQ(Angle(), 0);
}

TEST_F(AnimatorTest, AClipMayHideItsOwnObject) {
    Give(R"({ "states": { "Out": { "clip": {
        "move": { "": { "active": [[0, true], [0.1, false]] }, "Leaf": { "active": false } } } } } })");
    Frames();
    EXPECT_FALSE(leaf.IsActive());
    // The clip hides the door at 0.1. Undoing the pose must bring the leaf back but not the door,
    // or the clip could never hide its own object.
    Advance(0.2);
    EXPECT_FALSE(door.IsActive());
    EXPECT_TRUE(leaf.IsActive());
}

TEST_F(AnimatorTest, LoopsCallEveryRoundAndLeaveAtTheirEnd) {
    Give(R"({ "parameters": { "go": false, "offset": 0.0 }, "states": {
        "Idle": { "offset": "offset", "to": { "Next": { "when": "go", "after": 1 } },
                  "clip": { "loop": true, "length": 1, "ease": "Linear", "calls": [[0.5, "OnShow"]],
                            "move": { "Leaf": { "rotation": [[0, 0], [1, 100]] } } } },
        "Next": {} } })");
    // Two whole rounds and a quarter: the call at 0.5 has come in the first and the second round,
    // and the leaf stands at 25 of 100 degrees.
    Advance(2.25);
    EXPECT_EQ(listener.calls.size(), 2u);
    EXPECT_NEAR(Angle(), 25, 0.1);
    // Shifts the pose by half a round, from 25 to 75, without time passing.
    animator.SetFloat("offset", 0.5f);
    animator.Advance(0);
    EXPECT_NEAR(Angle(), 75, 0.1);
    animator.SetBool("go", true);
    // The state has now run for 2.95 seconds and is left once it passes 3. The offset does not
    // count for this: with it, the round would have ended at 2.5 and Idle would be gone already.
    Advance(0.7);
    EXPECT_EQ(animator.CurrentState(), "Idle");
    Advance(0.1);
    EXPECT_EQ(animator.CurrentState(), "Next");
}

TEST_F(AnimatorTest, BrokenControllersSayWhere) {
    struct Case {
        std::string_view text, problem;
    };
    // Each case pairs a broken controller with a piece of the message it must cause. The two dots
    // in "move..size" come from the empty name by which a clip means its own object.
    for (auto& [text, problem] : {
             Case{R"({ "states": {} })", "needs states"},
             Case{R"({ "states": { "A": { "then": "B" } } })", "no state \"B\""},
             Case{R"({ "states": { "A": { "to": { "A": "go" } } } })", "no parameter \"go\""},
             Case{R"({ "parameters": { "n": 1 }, "states": { "A": { "to": { "A": "n > x" } } } })", "comparison"},
             Case{R"({ "states": { "A": { "clip": { "move": { "": { "size": 1 } } } } } })",
                  "states.A.clip.move..size"},
             Case{R"({ "states": { "A": { "clip": { "move": { "": { "alpha": [[1, 0], [0, 1]] } } } } } })", "order"},
         }) {
        // Reading has to throw; if it returns, the next line reports the text that was wrongly
        // accepted.
        try {
            Read(text);
            ADD_FAILURE() << text;
        } catch (const JsonError& error) {
            EXPECT_NE(std::string_view(error.what()).find(problem), std::string_view::npos) << error.what();
        }
    }
}

TEST_F(AnimatorTest, TheTemplateCheckTellsWhatAnimationsMoveInVain) {
    Give(R"({ "states": { "A": { "clip": {
        "move": { "Leaf": { "alpha": 1 }, "Gone": { "rotation": 1 }, "": { "alpha": 0 } }, "calls": [[0, "Vanish"], [0, "Listener.Hide"]] } } } })");
    // The three are the alpha of the leaf, which has nothing to draw, the object "Gone", and the
    // call "Vanish". The door has a sprite for its alpha, and Listener has Hide.
    EXPECT_EQ(MissingAnimations(door).size(), 3u);
}

TEST_F(AnimatorTest, TheTemplateCheckTellsWhatAnimationsLack) {
    struct Case {
        AnimationNeed::Kind kind;
        std::string_view name;
        bool has;
    };
    using Kind = AnimationNeed::Kind;
    // The kind matters as well as the name: IsReady is a parameter but no trigger. "On" is a state
    // of the second layer, so the search must not end with the first.
    for (auto& [kind, name, has] : {Case{Kind::Trigger, "open", true}, Case{Kind::Trigger, "IsReady", false},
                                    Case{Kind::Parameter, "IsReady", true}, Case{Kind::State, "On", true},
                                    Case{Kind::State, "Missing", false}, Case{Kind::Call, "SetAnimating", true}})
        EXPECT_EQ(animator.Has({kind, name}), has) << name;
}

TEST_F(AnimatorTest, AlphaFadesTheWholeGroup) {
    auto& group = door.Add<CanvasGroup>();
    Give(R"({ "states": { "A": { "clip": { "move": { "": { "alpha": 0.5, "color": "#ff0000" } } } } } })");
    // With a group on the object, alpha goes to the group and the sprite keeps 1. If both took the
    // 0.5, the sprite would show at a quarter.
    Frames();
    EXPECT_EQ(group.Alpha(), 0.5f);
    EXPECT_EQ(sprite.GetColor(), (Color{1, 0, 0, 1}));
}

TEST_F(AnimatorTest, WhereTheProcessorDrawsLoopsMoveInTheSameFramesAndKeepTheirTime) {
    // Made before the question about what draws, and kept until the end of the test.
    const Window window({.offscreen = true});
    if (!Gpu::DrawsBest().byRows) GTEST_SKIP() << "a card draws";
    auto turn = [](SceneObject& object) {
        auto& player = object.Add<AnimationPlayer>();
        AnimationPlayerFields::ClipOf(player) =
            ReadClip(R"({ "loop": true, "ease": "Linear", "move": { "": { "rotation": [[0, 0], [10, 300]] } } })");
        player.Play();
    };
    turn(leaf);
    Frames();
    EXPECT_GT(Angle(), 0) << "seen as it starts";
    // Starts later than the leaf, so the two loops are at different points, yet they have to move
    // in the same frames.
    auto& later = SceneObject::Create("Later");
    turn(later);
    Frames(4);
    int moves = 0;
    for (int frame = 0; frame < 60; ++frame) {
        const float before = Angle(), laterBefore = later.LocalRotation().z;
        Frames();
        EXPECT_EQ(Angle() != before, later.LocalRotation().z != laterBefore) << frame;
        moves += Angle() != before;
    }
    // The loop turns 30 degrees a second, half a degree a frame. Ten moves in 60 frames mean one
    // in six, of about 3 degrees each.
    EXPECT_EQ(moves, 10);
    // The leaf has played for 1 + 4 + 60 = 65 frames. The tolerance is a little more than one step
    // of 3 degrees, as the pose may lag by that much.
    EXPECT_NEAR(Angle(), 65 * 0.5, 3.1);

    for (int frame = 0; frame < 3; ++frame) {
        const float before = Angle();
        // A frame of 0.125 seconds is longer than six ordinary ones, so each must show its move:
        // 30 x 0.125 = 3.75 degrees.
        Frames(1, 0.125);
        EXPECT_NEAR(Angle() - before, 3.75, 3.1) << "long frames all show it";
    }
}

TEST_F(AnimatorTest, WhatMovesFastMovesInEveryFrameWhoeverDraws) {
    const Window window({.offscreen = true});
    auto& player = leaf.Add<AnimationPlayer>();
    AnimationPlayerFields::ClipOf(player) =
        ReadClip(R"({ "loop": true, "ease": "Linear", "move": { "": { "rotation": [[0, 0], [1, 90], [2, 80]] } } })");
    player.Play();
    // The first second turns by 90 degrees, 1.5 a frame, and the second only by 10 in return.
    // Fifty frames stay within the fast part.
    for (int frame = 0; frame < 50; ++frame) {
        const float before = Angle();
        Frames();
        EXPECT_NE(Angle(), before) << frame;
    }
}

TEST_F(AnimatorTest, LoopsGoOnForWeeks) {
    constexpr std::string_view Turn = R"("ease": "Linear", "move": { "Leaf": { "rotation": [[0, 0], [8, 360]] } })";
    // 2,592,000 seconds are 324,000 rounds of 8 seconds, so a month should leave the angle where
    // it began. A float that large can only step by 0.25, so a clock that simply added up floats
    // would lose every frame of 1/60.
    constexpr float Month = 30 * 24 * 3600; // whole rounds
    auto& player = door.Add<AnimationPlayer>();
    AnimationPlayerFields::ClipOf(player) = ReadClip(fmt::format(R"({{ "loop": true, {} }})", Turn));
    player.Play();
    Give(fmt::format(R"({{ "states": {{ "Turn": {{ "clip": {{ "loop": true, {} }} }} }} }})", Turn));
    for (const std::function<void(float)>& advance : std::initializer_list<std::function<void(float)>>{
             [&](float seconds) { player.Advance(seconds); }, [&](float seconds) { animator.Advance(seconds); }}) {
        advance(Month);
        for (int frame = 0; frame < 60; ++frame)
            advance(1 / 60.0f);
        // One second after the month is an eighth of a round, 45 degrees. The player and the
        // animator each have to get there on their own.
        EXPECT_NEAR(Angle(), 45, 0.1);
    }
}

TEST_F(AnimatorTest, WhatSwaysDoesNotTrembleWhenSomethingElseMovesItToo) {
    const Window window({.offscreen = true});
    auto& player = leaf.Add<AnimationPlayer>();
    AnimationPlayerFields::ClipOf(player) =
        ReadClip(R"({ "loop": true, "move": { "": { "scale": [[0, 1], [1, 1]] } } })");
    player.Play();
    Frames(2);
    // The clip holds the scale at 1 all the time, yet it must write it in each frame. In a frame
    // it left out, the 0.94 would stay and the leaf would flicker between two sizes.
    for (int frame = 0; frame < 4; ++frame) {
        leaf.SetLocalScale({0.94f, 0.94f, 1}); // as a button does that is pressed
        Frames();
        EXPECT_EQ(leaf.LocalScale().x, 1) << frame;
    }
}

// Where the processor draws, and large things are not drawn in every frame.
TEST_F(AnimatorTest, ALightTurnsSoSlowlyThatItsRimDoesNotLeap) {
    const Window window({.offscreen = true});
    if (!SwaysInSteps()) GTEST_SKIP() << "a card draws it in every frame";
    auto& player = leaf.Add<AnimationPlayer>();
    AnimationPlayerFields::ClipOf(player) = ReadClip(
        R"({ "length": 30, "loop": true, "ease": "Linear", "move": { "": { "rotation": [[0, 0], [30, 360]] } } })");
    // At 12 degrees a second, three seconds make 36, which the small light reaches. A step of 1.2
    // degrees moves a rim 50 away by about 1, but a rim 650 away by almost 14, so the large light
    // has to turn more slowly and gets to about 10.6.
    for (auto [size, turned] : {std::pair{100.0f, 36.0f}, {1300.0f, 10.6f}}) {
        leaf.SetRect({.sizeDelta = {size, size}});
        player.Play();
        float last = leaf.LocalRotation().z, farthest = 0;
        Frames();
        for (int frame = 0; frame < 180; ++frame) {
            Frames();
            const float now = leaf.LocalRotation().z;
            // The angle in radians times half the size is the way of the rim. The first frame is
            // left out because playing again has put the leaf back from where the size before had
            // left it.
            if (frame > 0) farthest = std::max(farthest, Radians(std::abs(now - last)) * size / 2);
            last = now;
        }
        EXPECT_LT(farthest, 4.1f) << size;
        EXPECT_NEAR(last, turned, 1.5f) << size;
    }
}

TEST_F(AnimatorTest, AClipPlaysWithoutAController) {
    auto& player = leaf.Add<AnimationPlayer>();
    AnimationPlayerFields::ClipOf(player) =
        ReadClip(R"({ "ease": "Linear", "move": { "": { "position": [[0, [0, 0]], [1, [2, 4]]] } } })");
    player.Play();
    Advance(0.5);
    EXPECT_NEAR(leaf.LocalPosition().y, 2, 0.01);
    EXPECT_TRUE(player.IsPlaying());
    // Half a second past the end: a clip that does not loop stops by itself and leaves the leaf at
    // its last key.
    Advance(1);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_NEAR(leaf.LocalPosition().y, 4, 0.01) << "keeps its last pose";
    // Unlike reaching the end, Stop gives back the position from before the clip.
    player.Stop();
    EXPECT_EQ(leaf.LocalPosition().y, 0);
}

TEST_F(AnimatorTest, SequencesLeadAnimatorsPauseAndJump) {
    std::vector<std::string> problems;
    // This destroys the door with its leaf and components, so the references of the fixture must
    // not be used from here on. The test works with the copy made below.
    animator.Object().DestroyNow();
    // The clips and the markers are out of order on purpose of the checks below, which expect them
    // to be taken by time. The call at 1 sets the speed to 0, so the sequence pauses itself.
    Template screen("screen", Json::Parse(R"({
        "Listener": {},
        "SequencePlayer": {
            "tracks": [ { "animator": "#Leaf", "clips": [ { "start": 2, "state": "Turn" }, { "start": 0, "state": "Wait" } ] } ],
            "calls": [ { "time": 0, "call": "Listener.OnShow" },
                       { "time": 1, "call": { "call": "SequencePlayer.SetSpeed", "with": 0 } },
                       { "time": 2.5, "call": { "call": "Listener.SetAnimating", "with": 3 } } ],
            "markers": [ { "time": 2, "kind": "Spin" }, { "time": 1.5, "kind": "Jump" } ] },
        "children": [ { "name": "Leaf", "Animator": {} } ] })"),
                    problems);
    EXPECT_EQ(problems, std::vector<std::string>());
    // The controller goes into the template before it is copied, so that the copy has it from its
    // first step.
    AnimatorFields::ControllerOf(*screen.Root().Child(0).Get<Animator>()) = Read(R"({ "states": {
        "Wait": { "clip": { "loop": true, "length": 1, "ease": "Linear", "move": { "": { "rotation": [[0, 0], [1, 40]] } } } },
        "Turn": { "clip": { "ease": "Linear", "move": { "": { "rotation": [[0, 100], [1, 200]] } } }, "then": "Wait" } } })");
    SceneObject& copy = Instantiate(screen);
    auto& sequence = *copy.Get<SequencePlayer>();
    auto& led = *copy.Child(0).Get<Animator>();
    auto& calls = copy.Get<Listener>()->calls;
    auto angle = [&] { return copy.Child(0).LocalRotation().z; };

    Advance(0.5);
    EXPECT_NEAR(angle(), 20, 0.01);
    // Three frames of 0.3 would lead from 0.5 to 1.4, past the pause at 1. There Wait has just
    // finished a round, where 0 and 40 degrees are the same point, and the remainder is 0 for
    // both.
    Frames(3, 0.3);
    EXPECT_NEAR(std::remainder(angle(), 40), 0, 0.01) << "a long frame shows nothing of what lies after the pause";
    EXPECT_EQ(calls, std::vector<std::string>{"OnShow"});
    EXPECT_NEAR(sequence.CurrentTime(), 1, 0.01) << "paused by its own call";
    float paused = angle();
    Advance(0.25);
    EXPECT_EQ(angle(), paused);
    // The sequence stands still, so the animator runs on its own clock: 0.25 seconds at 40 degrees
    // a second give 10.
    led.Play("Wait");
    Advance(0.25);
    EXPECT_NEAR(angle(), 10, 0.01) << "a state played meanwhile goes on by itself";

    EXPECT_EQ(sequence.Markers().front().kind, "Jump");
    // The markers are sorted by time, so the last is "Spin" at 2, just where Turn starts. The
    // speed must be set again, as the sequence's own call had made it 0.
    sequence.SetTime(sequence.Markers().back().time);
    sequence.SetSpeed(1);
    Advance(0.75);
    // Time 2.75 is 0.75 into Turn, which gives 100 + 75 degrees, and the call at 2.5 has been
    // passed.
    EXPECT_NEAR(angle(), 175, 0.01);
    EXPECT_EQ(calls.back(), "SetAnimating 3");
    // At 3.25 Turn is over and its "then" has led the animator on to Wait, without help from the
    // sequence.
    Advance(0.5);
    EXPECT_FALSE(sequence.IsPlaying());
    EXPECT_EQ(led.CurrentState(), "Wait") << "goes on by itself after the end";
}
