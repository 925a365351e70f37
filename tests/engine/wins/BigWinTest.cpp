// The animations that a result names, and objects that fly.
#include "engine/wins/FlyingObjectAnimation.h"
#include "runtime/animation/Skeleton.h"
#include "tests/engine/wins/WinMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;
namespace SDF = KVR::SlotEngine::Client::SDF;

namespace {

// The reels land without a winning line here, so what shows comes from the signals that the tests
// dispatch. The Dragon skeleton has a single animation of 2.5 seconds, and the expected times are
// worked out from that length.
class BigWinTest : public WorldTest {
protected:
    BigWinTest() {
        machine.bundles.Add("bare/skeletons/bare.json", R"({"bones": {"body": {}}, "animations": {
            "animation": {"length": 2.5, "move": {"body": {"scale": 2}}}}})");
        machine.bundles.Add("bare/templates/Bare/Animations/Dragon.json",
                            R"({"Skeleton": {"data": "bare", "animation": "animation"}})");
        // The anchor on reel 1, index 2, is the symbol that the pattern test later compares
        // positions with, as SymbolAt(1, 2).
        machine.bundles.Add("bare/templates/Bare/main/GridWin_Spine/Cross.json",
                            R"({"Skeleton": {"data": "bare"}, "GridWinAnimation": {"_loopAudio": true,
                                "_attachToAnchor": true, "_anchorReel": 1, "_anchorSymbolIndex": 2}})");
        machine.Load();
        machine.Land("BCD EFG HAB CDE FGH", LineWins({}));
    }
    // The callback leaves the note "over". Heard() hands out the notes and empties them, so a
    // second call of the callback would show up in a later check.
    void Play(SDF::BigWinAnimation animation) {
        machine.hub.Dispatch<Slot::BigWinAnimationSignal>(
            &animation, [this] { machine.Note("over"); }, "main");
    }
    static bool IsShown(const char* name) { return Scene::FindByName(name) != nullptr; }
    WinMachine machine{*this, R"("bigwin_animation_delay": 1000)"};
};

}

TEST_F(BigWinTest, PlaysAsLongAsTheResultSays) {
    struct Case {
        SDF::BigWinAnimation animation;
        float turbo, seconds;
    };
    // Without a duration or a count the length follows the turbo: 2.5 / 2 = 1.25 seconds. A
    // duration of 4000 gives 4 seconds even at turbo 2, and a count of 3 gives 3 * 2.5 = 7.5.
    for (auto& [animation, turbo, seconds] :
         {Case{{"Dragon", false, {}, {}}, 2, 1.25f}, Case{{"Dragon", true, 4000, {}}, 2, 4},
          Case{{"Dragon", true, {}, 3}, 1, 7.5f}}) {
        SignalHub::Global().Dispatch<UI::SetTurboSpeedSignal>(turbo);
        Play(animation);
        // The delay of 1000 shrinks with the turbo as well: at turbo 2 the animation is due after
        // 0.5 seconds, and this check falls at 0.45.
        Advance(0.9 / turbo);
        EXPECT_FALSE(IsShown("Dragon")) << "it comes a second later";
        // This stops 0.1 seconds before the expected end, and the later step of 0.2 passes it by
        // 0.1, so the length is held to within a tenth on either side.
        Advance(0.1 / turbo + seconds - 0.1);
        ASSERT_TRUE(IsShown("Dragon"));
        const auto* played = Scene::FindByName("Dragon")->Get<Skeleton>()->Current(0);
        // A tenth of a second before the end is 0.1 * turbo in the animation's own time, so at
        // turbo 2 it stands near 2.3.
        if (!animation.loop) EXPECT_NEAR(played->Time(), 2.5 - 0.1 * turbo, 0.1) << "it is not cut off";
        EXPECT_EQ(machine.Heard(), "");
        Advance(0.2);
        EXPECT_FALSE(IsShown("Dragon"));
        EXPECT_EQ(machine.Heard(), "over");
    }
    // A name without a template calls back at once, with no time passing, so that whoever waits
    // for the callback is not left hanging.
    Play({"Unknown", false, {}, {}});
    EXPECT_EQ(machine.Heard(), "over");
    Play({"Dragon", false, {}, {}});
    machine.hub.Dispatch<Slot::StopBigWinAnimationSignal>();
    EXPECT_EQ(machine.Heard(), "over");
    Advance(5);
    EXPECT_EQ(machine.Heard(), "") << "once, also when it is stopped before it shows";
}

TEST_F(BigWinTest, PatternsAreAnimatedUntilTheNextSpin) {
    int sounds = 0;
    SignalHub::Global().AddListener<Audio::GridWinSoundSignal>(machine.Listener(), [&] { ++sounds; });
    machine.hub.Dispatch<Slot::GridWinAnimationSignal>(
        Params::GridWinAnimationParams{"main", {"", "Cross", "Unknown"}});
    Advance(5.1);
    EXPECT_EQ(sounds, 3);
    auto* cross = Scene::FindByName("Cross");
    ASSERT_TRUE(cross);
    EXPECT_EQ(cross->Position().XY(), machine.SymbolAt(1, 2).Position().XY());
    // The spin has to end both the picture and its sounds: the count is still 3 five seconds
    // later.
    machine.hub.Dispatch<Slot::SpinAllReelsSignal>();
    Advance(5);
    EXPECT_FALSE(IsShown("Cross"));
    EXPECT_EQ(sounds, 3);
}

// The control points lie at 0, 1, 9 and 10 on one axis. Halfway, a cubic weighs them 1/8, 3/8, 3/8
// and 1/8, which gives 0.375 + 3.375 + 1.25 = 5.
TEST(BezierCurveData, IsAStraightLineWithoutTangents) {
    BezierCurveData curve({0, 0}, {10, 0});
    EXPECT_EQ(curve.StartTangent, Vec3(1, 0));
    EXPECT_EQ(curve.EndTangent, Vec3(9, 0));
    EXPECT_NEAR(curve.GetPoint(0.5f).x, 5, 1e-5);
    EXPECT_EQ(curve.GetPoint(1), Vec3(10, 0));
}
