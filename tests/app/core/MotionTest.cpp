// The small components that templates put on views, and counting numbers.
#include "app/core/components/ScreenRatio.h"
#include "app/core/components/SimpleSpriteButton.h"
#include "app/core/motion/MoveOnShape.h"
#include "app/stock/CountAnimation.h"
#include "app/stock/Helpers.h"
#include "app/stock/PointerDownUpHandler.h"
#include "app/stock/ScaleAnimation.h"
#include "app/stock/SimpleAnimations.h"
#include "runtime/input/Collider.h"
#include "tests/journeys/Journey.h"
#include "tests/runtime/assets/TestBundles.h"

using namespace App;

namespace {

// Templates are written as JSON inside the tests, turned into live objects by Make, and then
// driven by pointer events and simulated time.
struct MotionTest : Tests::Journey {
    // The running count gives every template a key of its own, so a test may call this in a loop
    // without meeting an earlier template. The first call adds Moved1/templates/Moved1.json and
    // loads it by the key Moved1.
    SceneObject& Make(std::string_view json) {
        const std::string key = fmt::format("Moved{}", ++count);
        bundles.Add(fmt::format("{0}/templates/{0}.json", key), json);
        bundles.Use();
        return Instantiate(*Assets::LoadNow<Template>(key));
    }
    // The offset counts from the middle of the screen, so the default hits whatever stands at the
    // centre. The frames afterwards let the event be handled before the caller looks at the
    // result.
    void Pointer(WindowEvent::Kind kind, Vec2 from = {}) {
        PostWindowEvent({.kind = kind, .position = Screen::Size() / 2 + from});
        Frames();
    }

    Tests::TestBundles bundles;
    int count = 0;
    Owner owner;
};

}

// The expected points fit one lap a second at the default speed, with sides walked by length. The
// 2 by 1 rectangle has a perimeter of 6, so 0.25 s covers 1.5: from the top left corner 1 down and
// 0.5 to the right, which is (-0.5, -0.5). At speed 3, 0.5 s is one and a half laps, or 3 units
// past the start: down 1 and right 2 to (5, 3). The circle's 1.25 s is a full lap and a quarter.
TEST_F(MotionTest, ShapesAreRunAtAnEvenPace) {
    struct Case {
        std::string_view what;
        std::function<void(MoveOnShape&)> start;
        double seconds;
        Vec2 reached;
    };
    for (auto& [what, start, seconds, reached] : std::vector<Case>{
             {"the bottom side",
              [](auto& mover) {
                  mover.MoveOnRectangle(Vec2{2, 1});
              },
              0.25,
              {-0.5, -0.5}},
             {"in the world",
              [](auto& mover) {
                  mover.MoveOnRectangle(Box{{3, 3}, {5, 4}}, {.Speed = 3});
              },
              0.5,
              {5, 3}},
             {"a circle", [](auto& mover) { mover.MoveOnCircle(2); }, 1.25, {0, 2}},
             {"clockwise", [](auto& mover) { mover.MoveOnElipse(2, 3, {.Speed = -1}); }, 0.25, {0, -3}},
             {"a star's second tip", [](auto& mover) { mover.MoveOnStar(4, 1, 3); }, 0.25, {-3, 0}},
             {"one point",
              [](auto& mover) {
                  mover.MoveOnPath({{4, 4}});
              },
              0.25,
              {0, 0}},
         }) {
        SceneObject& object = Make(R"({"MoveOnShape": {}, "children": [{"name": "Spark"}]})");
        start(*object.Get<MoveOnShape>());
        Advance(seconds);
        EXPECT_LT((object.Child(0).Position().XY() - reached).Length(), 0.01f) << what;
    }
}

TEST_F(MotionTest, APressScalesUpAndTheReleaseBackAndAHoldRepeats) {
    // The button's pressedScale of 1 keeps its own press effect out of the measurement, so a
    // change of scale comes from ScaleAnimation. At speed 2 its curves are through well within the
    // second that a press lasts.
    SceneObject& view =
        Make(R"({"Canvas": {}, "children": [{"name": "Key", "rect": {}, "Image": {}, "Button": {"pressedScale": 1},
        "PointerDownUpHandler": {},
        "ScaleAnimation": {"isButton": false, "animateOnlyOnce": true, "speed": 2,
                           "upCurve": [[0, 0], [1, 0.2]], "downCurve": [[0, 0], [1, -0.2]]}}]})");
    SceneObject& key = view.Child(0);
    int held = 0;
    key.Get<PointerDownUpHandler>()->whilePointerPressed.Add(owner, [&] { ++held; });
    // The scale is read before the release, because the same call also checks that letting go
    // brings it back to 1.
    auto pressForASecond = [&] {
        Pointer(WindowEvent::Kind::PointerDown), Advance(1);
        const float pressed = key.LocalScale().x;
        Pointer(WindowEvent::Kind::PointerUp), Advance(1);
        EXPECT_NEAR(key.LocalScale().x, 1, 0.01);
        return pressed;
    };
    Frames();
    EXPECT_NEAR(pressForASecond(), 1.2, 0.01);
    // One second at 60 frames, plus the frame that delivers the press, gives about 61 calls.
    EXPECT_NEAR(held, 61, 1);
    EXPECT_NEAR(pressForASecond(), 1, 0.01) << "only once";
    // Switching the object off and on makes animateOnlyOnce start afresh: the press before this
    // stayed at 1, the next one reaches 1.2 again. That press also shows that a button which is
    // not interactable still scales, while its hold callback stays silent.
    key.SetActive(false), key.SetActive(true);
    key.Get<Button>()->SetInteractable(false);
    held = 0;
    EXPECT_NEAR(pressForASecond(), 1.2, 0.01);
    EXPECT_EQ(held, 0);
}

TEST_F(MotionTest, ASpriteButtonThatItsOwnPressSwitchesOffLooksSo) {
    SceneObject& object = Make(R"({"SpriteRenderer": {"sprite": "close"}, "BoxCollider": {}, "SimpleSpriteButton":
        {"_targetRenderer": "#", "_defaultImage": "close", "_pressedImage": "close-pressed", "_inactiveImage": "round-off"}})");
    auto& button = *object.Get<SimpleSpriteButton>();
    auto shown = [&] { return object.Get<SpriteRenderer>()->GetSprite()->name; };
    Pointer(WindowEvent::Kind::PointerDown);
    EXPECT_EQ(shown(), "close-pressed");
    // The button goes inactive while the pointer is still down. Neither the release nor another
    // press may then put the default or the pressed picture over the inactive one.
    button.SetButtonActive(false);
    Pointer(WindowEvent::Kind::PointerUp);
    Pointer(WindowEvent::Kind::PointerDown);
    EXPECT_EQ(shown(), "round-off");
}

TEST_F(MotionTest, ThingsBlinkTurnAndFade) {
    SceneObject& object = Make(R"({"CanvasGroup": {}, "CanvasGroupAlpahAnim": {"speed": 1}, "RotateTransform": {},
        "SpriteRenderer": {}, "ObjectFader": {"sprite": "#", "speed": 10, "delay": 1}})");
    // At speed 1 the group's alpha falls from 1 to 0 in a second and then climbs again: 0.1 after
    // 0.9 s, 0.6 after 1.6 s. The fader is still inside its delay of 1 s here; at speed 10 it
    // needs only 0.1 s more, so it is through by the second look.
    Advance(0.9);
    EXPECT_NEAR(object.Get<CanvasGroup>()->Alpha(), 0.1, 0.02);
    EXPECT_NEAR(object.Rotation(), 90, 0.1);
    EXPECT_EQ(object.Get<SpriteRenderer>()->Alpha(), 1);
    Advance(0.7);
    EXPECT_NEAR(object.Get<CanvasGroup>()->Alpha(), 0.6, 0.03);
    EXPECT_EQ(object.Get<SpriteRenderer>()->Alpha(), 0);
}

TEST_F(MotionTest, CountsBeginAtTheStartAndEndExactly) {
    std::vector<int64_t> steps;
    int completed = 0;
    // The target is beyond 32 bits and odd, so a count that passed through int or float would miss
    // the exact end.
    Helpers::CountAnimation<int64_t>(
        owner, 0, 10'000'000'001, [&](int64_t value) { steps.push_back(value); }, 0.5f, [&] { ++completed; });
    Advance(0.6);
    EXPECT_EQ(steps.front(), 0);
    EXPECT_EQ(steps.back(), 10'000'000'001);
    // Half a second at 60 frames is 30 steps, and the start value adds one.
    EXPECT_NEAR(steps.size(), 31, 1);
    EXPECT_TRUE(std::is_sorted(steps.begin(), steps.end()));

    double shown = 0;
    auto show = [&](double value) { shown = value; };
    // A difference of 0.005 is too small to animate: the end value is shown at once and nothing is
    // left running.
    EXPECT_FALSE(Helpers::CountAnimation(owner, 5.0, 5.005, show, 1, [&] { ++completed; }).IsRunning());
    EXPECT_EQ(shown, 5.005);
    auto stopped = Helpers::CountAnimation(owner, 0.0, 100, show, 1, [&] { ++completed; });
    Advance(0.5);
    stopped.Stop();
    // If the stop had no effect, this second would carry the value on to 100 instead of leaving it
    // near the half.
    Advance(1);
    EXPECT_NEAR(shown, 50, 4);
    // The three counts share this counter, so a total of one means that two of them ended without
    // calling back.
    EXPECT_EQ(completed, 1);
}

TEST_F(MotionTest, PanelsFitTheScreensShape) {
    using enum DeviceTypes;
    // The shape depends on the long side over the short one, whichever way the screen is held:
    // 1080 by 2160 is 2.0 like a wide screen. The bounds lie close together, as 1.78 is a Phone
    // and 1.79 already an iPhoneMini. A screen without size gives Unknown.
    for (auto [pixels, shape] : {std::pair{Vec2{1920, 1080}, Phone},
                                 {{1080, 2160}, OnePluse},
                                 {{2436, 1125}, iPhoneX},
                                 {{2048, 1536}, Tablet},
                                 {{1790, 1000}, iPhoneMini},
                                 {{2090, 1000}, OnePluse},
                                 {{0, 0}, Unknown}})
        EXPECT_EQ(ScreenRatioHelper::GetScreenRatio(pixels), shape) << pixels.x;

    // The numbers fit a canvas of 1920 by 1080 that the panel must cover, so the larger of the two
    // ratios wins. For 960 by 270 these are 2 and 4, giving 4; for 3840 by 4000 they are 0.5 and
    // 0.27, giving 0.5. At 2000 by 1100 the panel is nearly right already and keeps its scale of
    // 1.
    for (auto [fields, size, scale] : {std::tuple{R"("m_PhoneScale": 0.8)", "[500, 500]", 0.8f},
                                       {R"("m_StretchToScreen": true)", "[960, 270]", 4},
                                       {R"("m_StretchToScreen": true)", "[3840, 4000]", 0.5f},
                                       {R"("m_StretchToScreen": true)", "[2000, 1100]", 1}}) {
        SceneObject& view = Make(fmt::format(
            R"({{"Canvas": {{}}, "children": [{{"name": "Panel", "rect": {{"size": {}}}, "OV_ScaleByResolution": {{{}}}}}]}})",
            size, fields));
        Frames();
        EXPECT_NEAR(view.Child(0).LocalScale().x, scale, 0.01) << size;
    }
}

TEST_F(MotionTest, EnterIsHeardWhileHeldAndOnceWhenLetGo) {
    int held = 0, released = 0;
    // An interval of zero polls both helpers once a frame, so the counters below count frames.
    Every(owner, 0, [&] {
        Helpers::InvokeOnEnterPress([&] { ++held; });
        Helpers::InvokeOnEnterUp([&] { ++released; });
    });
    Frames();
    for (auto kind : {WindowEvent::Kind::KeyDown, WindowEvent::Kind::KeyUp}) {
        PostWindowEvent({.kind = kind, .key = Key::Enter});
        Frames(3);
    }
    // The three frames after the key goes down count as held. Of the three after it comes up, just
    // one reports the release and none counts as held.
    EXPECT_EQ(std::pair(held, released), std::pair(3, 1));
}
