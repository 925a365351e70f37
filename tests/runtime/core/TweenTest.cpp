/*
 * Checks tweens and sequences, along with the curves, noise and random draws that go with them.
 * Time is advanced by hand, then the moved value or the collected string is compared with what
 * that moment should give. Picture is the thing to tint and fill, and callbacks write to the
 * string that Take() empties. The tests of curves and draws are plain calculations and need no
 * world.
 */
#include "runtime/core/Tween.h"
#include "runtime/core/Motion.h"
#include "runtime/core/Random.h"
#include "runtime/core/Routine.h"
#include "tests/Fixture.h"

using namespace Tests;

namespace {

struct Picture : Component, Tinted, Fillable {
    Color GetColor() const override { return color; }
    void SetColor(Color to) override { color = to; }
    float FillAmount() const override { return fill; }
    void SetFillAmount(float to) override { fill = to; }
    Color color{1, 0.5f, 0, 1};
    float fill = 0;
};

class TweenTest : public WorldTest {
public:
    std::string Take() { return std::exchange(said, {}); }
    auto Say(std::string word) {
        return [this, word] { said += word; };
    }

    // The order matters: the picture needs the object, and the owner comes last so that it ends
    // first, while the string can still be written to.
    std::string said;
    SceneObject& object = SceneObject::Create("object");
    Picture& picture = object.Add<Picture>();
    Owner owner;
};

}

TEST_F(TweenTest, MovesWhatItSays) {
    auto& parent = SceneObject::Create("parent");
    parent.SetLocalPosition({5, 5});
    object.SetRect({.sizeDelta = {10, 10}});
    object.SetParent(&parent, false);
    object.SetLocalPosition({1, 2, 3});
    object.SetLocalRotation(350);
    struct Case {
        std::string_view what;
        std::function<TweenHandle()> start;
        std::function<float()> value;
        // Expected after 0.5 s and after 1 s. The short way from 350 to 30 passes 370, which reads
        // as 10. From 30 to 770 it passes 400, read as 40, and ends at 50. The repeated fills run
        // from 2 to 0. Back and forth in turns of 0.25 s, two or four of them lead to 2 again.
        // With a fresh start every 0.4 s, 0.5 s is a quarter into the second turn, so 1.5, and 1 s
        // is halfway through the third, so 1.
        float half, end;
    };
    auto x = [&] { return object.LocalPosition().x; };
    auto angle = [&] { return object.LocalRotation().z; };
    auto fill = [&] { return picture.fill; };
    // Each starts where the one before has ended.
    for (auto& [what, start, value, half, end] : {
             // The parent stands at x = 5, so 10 in the world is 5 below it. Starting from 1, that
             // is 3 halfway.
             Case{"world place",
                  [&] {
                      return Tween::Move(object, {10, 0}, 1);
                  },
                  x, 3, 5},
             Case{"local place",
                  [&] {
                      return Tween::MoveLocal(object, {1, 0}, 1);
                  },
                  x, 3, 1},
             Case{"one axis", [&] { return Tween::MoveX(object, 8, 1); }, x, 2, 3},
             Case{"anchored place",
                  [&] {
                      return Tween::MoveAnchored(object, {5, 0}, 1);
                  },
                  x, 4, 5},
             Case{"scale", [&] { return Tween::Scale(object, 3, 1); }, [&] { return object.LocalScale().y; }, 2, 3},
             Case{"the short way round", [&] { return Tween::RotateShort(object, 30, 1); }, angle, 10, 30},
             Case{"further than a turn", [&] { return Tween::Rotate(object, 770, 1); }, angle, 40, 50},
             Case{"a shake", [&] { return Tween::ShakeRotation(object, 20, 1, 10); }, angle, 50, 50},
             Case{"colour", [&] { return Tween::Tint(picture, Color::Clear(), 1); }, [&] { return picture.color.g; },
                  0.25f, 0},
             Case{"alpha", [&] { return Tween::Fade(picture, 0.5f, 1); }, [&] { return picture.color.a; }, 0.25f, 0.5f},
             Case{"fill", [&] { return Tween::Fill(picture, 1, 1); }, fill, 0.5f, 1},
             Case{"further than now", [&] { return Tween::Fill(picture, 1, 1).SetRelative(); }, fill, 1.5f, 2},
             Case{"back and forth", [&] { return Tween::Fill(picture, 0, 0.25f).SetLoops(4, true); }, fill, 2, 2},
             Case{"again and again", [&] { return Tween::Fill(picture, 0, 0.4f).SetLoops(-1); }, fill, 1.5f, 1},
         }) {
        auto tween = start().SetEase(Ease::Linear);
        Advance(0.5);
        EXPECT_NEAR(value(), half, 2e-3) << what;
        Advance(0.5);
        EXPECT_NEAR(value(), end, 2e-3) << what;
        // Without this the endless tween would keep writing to the picture.
        tween.Stop();
    }
}

TEST_F(TweenTest, CallsBackInLaterFrames) {
    auto tween = Tween::Value(owner, 0, 1, 0.1f, [&](float v) { said += v == 1 ? "1" : "."; })
                     .SetDelay(0.05f)
                     .OnStart(Say("start "))
                     .OnComplete(Say(" end"));
    Frames(1, 0.05);
    // The delay is just over in this frame, so the tween starts at value 0 with no time of its
    // own. Elapsed() below leaves the delay out too.
    EXPECT_EQ(Take(), "start .");
    Frames(1, 0.05);
    EXPECT_FLOAT_EQ(tween.Elapsed(), 0.05f);
    Frames(5, 0.05);
    EXPECT_EQ(Take(), ".1 end");
    EXPECT_FALSE(tween.IsRunning());

    // A duration of 0 still means a later frame: neither the value nor the callback may come
    // inside this call.
    auto none = Tween::Fill(picture, 1, 0).OnComplete(Say("end"));
    EXPECT_EQ(Take() + (picture.fill == 1 ? "moved" : ""), "");
    Frames();
    EXPECT_EQ(Take(), "end");

    // Complete() is the exception, as both the value and the callback come before it returns.
    Tween::Fill(picture, 0, 1).OnComplete(Say("end")).Complete();
    EXPECT_EQ(Take(), "end");
    EXPECT_EQ(picture.fill, 0);
    PostToMain([&] { Tween::Fill(picture, 1, 0).OnComplete(Say("end")); });
    Frames();
    EXPECT_EQ(Take(), "") << "not even in the frame that made it";
    Frames();
    EXPECT_EQ(Take(), "end");
}

TEST_F(TweenTest, StoppedOnesNeverComplete) {
    auto fill = [&] { return Tween::Fill(picture, 1, 0.1f).OnComplete(Say("never")); };
    auto& other = SceneObject::Create("other").Add<Picture>();
    struct Case {
        std::string_view what;
        std::function<void()> stop;
    };
    // The case that destroys the object has to stay last, because the picture goes with it and the
    // others still need it.
    for (auto& [what, stop] : {
             Case{"its object's", [&] { Tween::StopAll(object); }},
             Case{"its component's", [&] { Tween::StopAll(picture); }},
             Case{"its other owner's", [&] { owner.EndOwned(); }},
             Case{"what it moves is destroyed", [&] { object.DestroyNow(); }},
         }) {
        auto tween = fill();
        // From here on the tween has two owners, and the end of either stops it. The step below is
        // tied to the owner through its sequence.
        tween.OwnedBy(owner);
        auto step = fill();
        Sequence sequence(owner);
        sequence.Then(step);
        Frames();
        stop();
        Frames(10);
        EXPECT_EQ(Take(), "") << what;
        EXPECT_FALSE(tween.IsRunning() || step.IsRunning()) << what;
    }
    Log::Capture log;
    // A setter that throws ends its tween after one entry in the log. If it went on, there would
    // be an entry in each frame and the count of 2 would not hold. An exception from OnComplete
    // comes after the last value, so fill is 1 all the same.
    auto broken = Tween::Value(other, 0, 1, 1, [](float) { throw std::runtime_error("broken"); });
    Tween::Fill(other, 1, 0.1f).OnComplete([] { throw std::runtime_error("no end"); });
    Advance(0.2);
    EXPECT_TRUE(log.Has("other (Picture), tween: broken") && log.Has("other (Picture), tween end: no end"))
        << log.Text();
    EXPECT_EQ(log.Count(Log::Level::Error), 2);
    EXPECT_EQ(other.fill, 1);
}

TEST_F(TweenTest, SequencesRunTheirStepsInTime) {
    auto step = [&](std::string name, float seconds) {
        return Tween::Value(owner, 0, 1, seconds, [](float) {}).OnStart(Say(name + "(")).OnComplete(Say(name + ")"));
    };
    struct Case {
        std::string_view what;
        std::function<void(Sequence&)> fill;
        std::string_view said; // "|" after each 0.1 s
    };
    // Side by side, Then waits for the longest of the group: b ends at 0.3 s, and c, which takes
    // no time, starts and ends in the same frame. With wait, call and delay, x comes at 0.1 s, a
    // starts at 0.2 s, and its end and y come at 0.3 s. Run twice, OnStart speaks once for both
    // turns but OnComplete in each.
    for (auto& [what, fill, expected] : {
             Case{"one after the other", [&](Sequence& s) { s.Then(step("a", 0.1f)).Then(step("b", 0.1f)); },
                  "a(|a)b(|b)|||"},
             Case{"side by side",
                  [&](Sequence& s) { s.Then(step("a", 0.1f)).Join(step("b", 0.3f)).Then(step("c", 0)); },
                  "a(b(|a)||b)c(c)||"},
             Case{"wait, call, delayed step",
                  [&](Sequence& s) { s.Wait(0.1f).Call(Say("x")).Then(step("a", 0.1f).SetDelay(0.1f)).Call(Say("y")); },
                  "|x|a(|a)y||"},
             Case{"at a time", [&](Sequence& s) { s.At(0.2f, step("b", 0.1f)).At(0, step("a", 0.1f)); },
                  "a(|a)|b(|b)||"},
             Case{"twice", [&](Sequence& s) { s.Then(step("a", 0.1f)).Call(Say("x")).Handle().SetLoops(2); },
                  "a(|a)x|a)x|||"},
         }) {
        // Posted, so that the sequence is made within the first frame and stands there at its time
        // 0. The second frame is the first to move it on by 0.1 s. The local Sequence ends with
        // this call, but its steps run on.
        PostToMain([&, fill = fill] {
            Sequence sequence(owner);
            fill(sequence);
        });
        for (int i = 0; i < 5; ++i) {
            Frames(1, 0.1);
            said += "|";
        }
        EXPECT_EQ(Take(), expected) << what;
    }

    // Values follow, also when a turn starts anew or goes back.
    auto& other = SceneObject::Create("other").Add<Picture>();
    for (bool back : {false, true}) {
        Sequence sequence(owner);
        sequence.Then(Tween::Fill(other, 1, 0.2f).SetEase(Ease::Linear));
        sequence.Then(Tween::Fill(other, 0.5f, 0.2f).SetEase(Ease::Linear));
        // The second turn uses the starting values of the first, so it begins at 0 and not at the
        // 0.5 just reached. Going back, it passes the same values in reverse: 0.75, 1, 0.5, 0.
        sequence.Handle().SetLoops(2, back);
        std::vector<float> fills;
        for (int i = 0; i < 8; ++i) {
            Frames(1, 0.1);
            fills.push_back(std::round(other.fill * 100) / 100);
        }
        EXPECT_EQ(fills, back ? (std::vector<float>{0.5f, 1, 0.75f, 0.5f, 0.75f, 1, 0.5f, 0})
                              : (std::vector<float>{0.5f, 1, 0.75f, 0.5f, 0.5f, 1, 0.75f, 0.5f}));
        // The first pass ends at 0.5, but the next one counts from 0.
        other.fill = 0;
    }
}

namespace {
Routine Awaits(std::string* said, TweenHandle tween) {
    co_await tween.Done();
    *said += "over";
}
}

TEST_F(TweenTest, RoutinesWaitForTheEnd) {
    // Being stopped must end the wait just as arriving does, or the routine would hang.
    for (bool stopped : {false, true}) {
        auto tween = Tween::Fill(picture, 1, 0.1f);
        StartRoutine(owner, Awaits(&said, tween));
        EXPECT_EQ(Take(), "");
        if (stopped) tween.Stop();
        Frames(2, 0.1);
        EXPECT_EQ(Take(), "over");
    }
    // An empty handle counts as ended, so the routine does not wait at all.
    StartRoutine(owner, Awaits(&said, {}));
    EXPECT_EQ(Take(), "over");
}

TEST(Curves, EasingsStartAndEndWhereTheyShould) {
    for (auto& entry : EnumEntries(Ease::Default)) {
        auto ease = Ease(entry.value);
        EXPECT_NEAR(Evaluate(ease, 0), 0, 1e-5) << entry.name;
        EXPECT_NEAR(Evaluate(ease, 1), 1, 1e-5) << entry.name;
        if (entry.name.starts_with("InOut")) EXPECT_NEAR(Evaluate(ease, 0.5f), 0.5f, 1e-5) << entry.name;
    }
    EXPECT_EQ(Evaluate(Ease::Default, 0.5f), 0.75f);
    // These two leave the range from 0 to 1 on the way, so whoever uses the result cannot rely on
    // it staying inside.
    EXPECT_LT(Evaluate(Ease::InBack, 0.3f), 0);
    EXPECT_GT(Evaluate(Ease::OutBack, 0.7f), 1);

    // Two keys at time 3 make a jump: just before it the curve nears 4, and at 3 the later key
    // gives 8. Before the first key and after the last their values hold.
    Curve curve{{{1, 2, 0, 0}, {3, 4, 0, 5}, {3, 8, 0, 0}}};
    for (auto [time, value] : {std::pair{0.0f, 2.0f}, {2, 3}, {3, 8}, {9, 8}})
        EXPECT_NEAR(curve.Evaluate(time), value, 1e-5) << time;
    EXPECT_NEAR(Curve::Line(1, 3, 2).Evaluate(0.5f), 1.5f, 1e-5);
    // At the middle the weights are 1, 3, 3 and 1 eighths: (0 + 3 + 27 + 10) / 8 = 5.
    EXPECT_EQ(Bezier(Vec3(), Vec3(1, 0, 0), Vec3(9, 0, 0), Vec3(10, 0, 0), 0.5f), Vec3(5, 0, 0));
}

TEST(Curves, ApproachIsTheSameAtEveryFrameRate) {
    for (int frames : {10, 100}) {
        float velocity = 0, value = 0;
        for (int i = 0; i < frames; ++i) {
            // velocity is carried from one step to the next, so it must start at 0 and belong to
            // this value alone.
            value = Approach(value, 1.0f, velocity, 0.5f, 1.0f / float(frames));
            EXPECT_LE(value, 1);
        }
        // This is the exact course of a critically damped spring: after 1 s a share of (1 + 4) *
        // exp(-4) is left, about 0.092. Ten steps of 0.1 s and a hundred of 0.01 s must both
        // arrive there.
        EXPECT_NEAR(value, 1 - 5 * std::exp(-4.0f), 1e-4);
    }
}

TEST(Curves, NoiseIsSmoothAndSpread) {
    float least = 1, most = 0, steepest = 0;
    for (int i = 0; i < 20'000; ++i) {
        // Runs from -50 to almost 150, so that negative coordinates are covered too.
        float x = float(i) * 0.01f - 50, noise = PerlinNoise(x, x * 0.7f);
        least = std::min(least, noise), most = std::max(most, noise);
        steepest = std::max(steepest, std::abs(noise - PerlinNoise(x + 0.01f, (x + 0.01f) * 0.7f)));
    }
    EXPECT_TRUE(least >= 0 && least < 0.2f && most <= 1 && most > 0.8f) << least << " to " << most;
    EXPECT_LT(steepest, 0.05f);
}

TEST(Draws, FollowWeightsAndSeeds) {
    Random draws(7), same(7);
    // Weights of 0 or less are never drawn. Of the total of 4 the first has 1, which makes 3000 of
    // 12,000 draws, and the third has the rest.
    const double weights[] = {1, 0, 3, -2};
    int symbols[4] = {}, dice[6] = {};
    for (int i = 0; i < 12'000; ++i) {
        int symbol = draws.Weighted(weights);
        auto die = draws.Whole(1, 6);
        ++symbols[symbol], ++dice[die - 1];
        // Both generators have to be asked for the same things in the same order, since a draw
        // moves the state on.
        ASSERT_EQ(symbol, same.Weighted(weights));
        ASSERT_EQ(die, same.Whole(1, 6));
    }
    EXPECT_NEAR(symbols[0], 3000, 200);
    EXPECT_EQ(symbols[0] + symbols[2], 12'000);
    for (int count : dice)
        EXPECT_NEAR(count, 2000, 200);
    // With nothing to choose from the answer is -1, which must not be used as an index.
    EXPECT_EQ(draws.Weighted({}), -1);
    EXPECT_EQ(draws.Whole(3, 3), 3);
    EXPECT_THROW(draws.Whole(2, 1), std::invalid_argument);
}
