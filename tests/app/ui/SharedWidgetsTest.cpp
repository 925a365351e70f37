/*
 * Tests the small widgets that many screens share: numbers, timers, pages, resizers, draggers,
 * faders, safe areas, flights and buttons. Most are built from a few lines of JSON, as in a
 * template, and then watched while time is advanced by hand. No state passes between the tests
 * through the fixture; what is global, such as saved settings or the simulated device, is reset by
 * the test that uses it. The button needs the loading manager and so gets the whole app.
 */
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/stock/BtnHandler.h"
#include "app/stock/MaskedSlider.h"
#include "app/stock/OV_UIFader.h"
#include "app/ui/flights/FlyToTargetCurveAnimationView.h"
#include "app/ui/flights/FlyingObject.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/widgets/AnimatedView.h"
#include "app/ui/widgets/BaseTimer.h"
#include "app/ui/widgets/NumberAnimator.h"
#include "app/ui/widgets/SimplePagination.h"
#include "runtime/core/TimeSkip.h"
#include "runtime/data/Settings.h"
#include "runtime/ui/SafeArea.h"
#include "tests/app/ui/StageTest.h"
#include "tests/runtime/ui/UiTest.h"

namespace {

using namespace App;

struct SharedWidgetsTest : Tests::UiTest {
    // Shows the JSON and returns the first T in it, also an inactive one. The JSON must contain a
    // T, as the result is not checked.
    template <class T>
    T& Make(std::string_view json) {
        return *Show(json).GetInChildren<T>(true);
    }
    Owner owner;
};

}

TEST_F(SharedWidgetsTest, NumbersRollToTheirTarget) {
    auto& number = Make<NumberAnimator>(R"({"rect": {}, "Text": {}, "NumberAnimator": {}})");
    struct Case {
        std::string_view what;
        std::function<void()> start;
        std::string_view halfway, end;
    };
    // The second number is the length of a frame. Frames of 0.25 s put the first check at exactly
    // half the roll, where 4003 / 2 = 2001.5 reads "2,002"; smaller ones would add up less neatly.
    Advance(0.25, 0.25);
    for (auto& [what, start, halfway, end] : std::vector<Case>{
             {"whole", [&] { number.AnimateTo(0, 4003, true); }, "2,002", "4,003"},
             {"with cents and a sign", [&] { number.AnimateTo(0, 2.5, true, 1, 0, true); }, "$1.25", "2.50"},
             {"mono-spaced", [&] { number.AnimateTo(0, 8, true, 1, 0, false, false, 0.6f); }, "<mspace=0.6>4</mspace>",
              "<mspace=0.6>8</mspace>"},
             {"at once", [&] { number.AnimateTo(0, 50, true), number.AnimateTo(0, 7, false); }, "7", "7"},
         }) {
        // The last row starts a roll and then sets 7 without one: the first must be dropped, or it
        // would write over the 7.
        start();
        Advance(0.25, 0.25);
        EXPECT_EQ(number.GetTextComponent()->GetText(), halfway) << what;
        Advance(1, 0.25);
        EXPECT_EQ(number.GetTextComponent()->GetText(), end) << what;
    }
}

TEST_F(SharedWidgetsTest, ATimerCountsDownAlsoWhileTheAppIsAway) {
    auto& timer = Make<BaseTimer>(R"({"BaseTimer": {}})");
    std::string heard;
    auto note = [&](int64_t left) { heard += std::to_string(left); };
    // Each second is reported, the start and the zero too, and then the end. The end callback
    // stops the timer, so the other 3 of the 6 seconds add nothing. Starting at 0 goes straight to
    // the end without a report.
    timer.RestartTimer(3, note, [&] { heard += "!", timer.StopTimer(); });
    Advance(6);
    timer.RestartTimer(0, note, [&] { heard += "?"; });
    EXPECT_EQ(heard, "3210!?");

    // Sends the app away, lets a frame notice it, does something meanwhile and comes back. The
    // whole absence then arrives as one long frame, which must be counted once and not twice.
    auto goAway = [&](Kind away, Kind back, auto meanwhile) {
        PostWindowEvent({.kind = away});
        Frames();
        meanwhile();
        PostWindowEvent({.kind = back});
        Advance(30.9, 30.9); // in one frame, as after a pause
    };
    timer.RestartTimer(100);
    goAway(Kind::Paused, Kind::Resumed, [] {});
    // Of the 30.9 s only whole seconds count: 100 - 30 = 70.
    EXPECT_EQ(timer.TimerValue.Value(), 70);
    // Restarted while away, the timer must count from 500 and forget the 70.
    goAway(Kind::FocusLost, Kind::FocusGained, [&] { timer.RestartTimer(500); });
    EXPECT_EQ(timer.TimerValue.Value(), 470) << "not what was left of the countdown before";
    // Only the calendar jumps and no window event tells of it. Together it is 30.9 + 60 + 1 = 91.9
    // s, and 500 - 91 = 409.
    Time::MoveCalendar(60);
    Advance(1);
    EXPECT_EQ(timer.TimerValue.Value(), 409) << "the computer has slept, and the window has kept the focus";
}

// Hide comes while the view is still appearing and is ignored. Of the two delayed ones the later
// counts: with 0.1 s the view would be gone at the first check, with 2 s it goes before the
// second. The second round shows that it works again after a full hiding.
TEST_F(SharedWidgetsTest, AnAnimatedViewTakesNoOrdersWhileItMoves) {
    auto& view = Make<AnimatedView>(R"({"active": false, "rect": {}, "CanvasGroup": {},
        "Animator": {"controller": "View"}, "AnimatedView": {"animator": "#"}})");
    for (int round = 0; round < 2; ++round) {
        view.Show();
        view.Hide();
        Advance(1);
        view.HideWithDelay(0.1f);
        view.HideWithDelay(2);
        Advance(1);
        EXPECT_TRUE(view.IsActive());
        Advance(1.5);
        EXPECT_FALSE(view.IsActive() || view.IsVisible.Value() || view.IsAnimating.Value());
    }
}

// Starts on page A, so the first click has nowhere to go back to, and the second Next has nowhere
// to go on to. There is one indicator for two pages: the dot shows with A, and B has to do
// without.
TEST_F(SharedWidgetsTest, PagesEndAtTheFirstAndTheLast) {
    auto& view = Make<SimplePaginationView>(R"({"SimplePaginationView": {"pages": ["#A", "#B"], "indicators": ["#Dot"],
        "NextPageButton": "#Next", "PreviousPageButton": "#Back"}, "children": [{"name": "A"}, {"name": "B"},
        {"name": "Dot"}, {"name": "Next", "Button": {}}, {"name": "Back", "Button": {}}]})");
    SimplePaginationController pages(view);
    for (auto [button, page] : {std::pair{view.PreviousPageButton, "A"},
                                {view.NextPageButton, "B"},
                                {view.NextPageButton, "B"},
                                {view.PreviousPageButton, "A"}}) {
        button->Click();
        EXPECT_EQ(Scene::FindByName("A") ? "A" : "B", std::string(page));
        EXPECT_EQ(!Scene::FindByName("Dot"), !Scene::FindByName("A"));
    }
}

// The filler lies halfway between its two widths: 10 + 0.5 * (110 - 10) = 60. The list grows with
// its children, and one more of 90 would take it over maxHeight, so it stops at 200.
TEST_F(SharedWidgetsTest, SizesFollowWhatIsShown) {
    SceneObject& list = Show(R"({"rect": {}, "DynamicVerticalResizer": {"objectToResize": "#", "listParent": "#",
        "numberOfListItemsToIgnore": 1, "spacing": 5, "padding": 10, "baseHeight": 100, "maxHeight": 200},
        "children": [{"rect": {"size": [9, 10]}}, {"rect": {"size": [9, 20]}}, {"rect": {"size": [9, 30]}}]})");
    auto& slider = Make<MaskedSlider>(R"({"rect": {}, "Image": {}, "Text": {}, "MaskedSlider": {"Value": 0.5,
        "PercentageText": "#", "Filler": "#", "FillerImageSizes": {"WidthOnZero": 10, "WidthOnFull": 110}}})");
    Frames(2);
    EXPECT_EQ(slider.Object().Size().x, 60);
    EXPECT_EQ(slider.PercentageText->GetText(), "50%");
    EXPECT_EQ(list.Size().y, 170);
    Add("more", {9, 90}, {}, &list);
    Frames();
    EXPECT_EQ(list.Size().y, 200);
}

TEST_F(SharedWidgetsTest, ADraggedElementStaysOnTheScreenAndFindsItsPlaceAgain) {
    constexpr auto Element = R"({"rect": {}, "Image": {}, "CanvasElementDragger": {"savePosition": true}})";
    // A position saved earlier would put the first element somewhere else before it is dragged.
    Settings::DeleteEverything();
    SceneObject& first = Show(Element);
    Drag({}, {950, 0}, 19);
    const float x = first.AnchoredPosition().x;
    // Over 800 means that it has followed the pointer; at most 910 means that it has stopped
    // before the pointer did.
    EXPECT_TRUE(x > 800 && x <= 910) << x;
    // Made from the same JSON, it takes the position that the first has saved.
    SceneObject& second = Show(Element);
    Frames();
    EXPECT_EQ(second.AnchoredPosition(), first.AnchoredPosition());
}

// The fader listens to an event that names the object it is meant for. Half a second brings half
// the alpha, and touches are blocked only when the fade is complete, so nobody hits a group that
// is still coming.
TEST_F(SharedWidgetsTest, AFadedGroupCanBeTouchedOnceItIsThere) {
    auto& group = Make<CanvasGroup>(R"({"CanvasGroup": {"alpha": 0, "blocksTouches": false}, "OV_UIFader": {}})");
    EventsManager::Instance().Publish(NotificationNames::TriggerFadeInOut, {&group.Object(), 1, true});
    Advance(0.5);
    EXPECT_NEAR(group.Alpha(), 0.5, 0.03);
    EXPECT_FALSE(group.BlocksTouches());
    Advance(0.6);
    EXPECT_TRUE(group.Alpha() == 1 && group.BlocksTouches());
}

TEST_F(SharedWidgetsTest, PanelsKeepClearOfANotch) {
    SafeArea::Sim = SafeArea::SimDevice::iPhoneX; // takes 104 of 1920 on each side, and 60.5 below
    struct Case {
        std::string_view fields;
        Box expected;
    };
    // In canvas units from the middle: the left edge is -960 + 104 = -856 and the lower one -540 +
    // 60.5 = -479.5. In the second row the height is left alone, the left edge is back at -960 and
    // the right one gives way twice: 960 - 2 * 104 = 752.
    for (auto [fields, expected] : {Case{"", {{-856, -479.5f}, {856, 540}}},
                                    Case{R"("conformY": false, "deltaXFactorLeft": 2)", {{-960, -540}, {752, 540}}},
                                    Case{R"("deltaXFactorRight": 2)", {{-856, -479.5f}, {960, 540}}}}) {
        const Box area =
            Show(fmt::format(R"({{"rect": {{"anchor": "stretch"}}, "SafeArea": {{{}}}}})", fields)).WorldRect();
        // World units are a hundredth of canvas units. Both corners together may be off by half a
        // unit.
        EXPECT_NEAR((area.min * 100 - expected.min).Length() + (area.max * 100 - expected.max).Length(), 0, 0.5)
            << fields;
    }
    // Without a rect there is no area to shrink, so the children move closer instead: 100 * (1920
    // - 208) / 1920 is about 89.17, while the object keeps its own scale.
    SceneObject& world = Show(R"({"SafeArea": {}, "children": [{"position": [100, 100]}]})");
    EXPECT_NEAR(world.Child(0).LocalPosition().x, 89.16, 0.01);
    EXPECT_EQ(world.LocalScale().x, 1);
    // The device is global and would reach later tests. Without it the child must also go back to
    // where it was.
    SafeArea::Sim = SafeArea::SimDevice::None;
    Frames();
    EXPECT_NEAR(world.Child(0).LocalPosition().x, 100, 0.01);
}

// Three copies are taken from two objects in turn, hence "ABA". Each is reported when it is close
// to the target.
TEST_F(SharedWidgetsTest, ASwarmArrivesCopyByCopyAndGoes) {
    SceneObject& original = Show(R"({"active": false, "FlyingObject": {"flyingObjects": ["#A", "#B"], "copiesCount": 3},
                                     "children": [{"name": "A"}, {"name": "B"}]})");
    std::string arrived;
    FlyingObjectManager::StartFlyingObjectSequence(original, {}, {5, 5}, nullptr, nullptr, [&](SceneObject& copy) {
        arrived += copy.Name();
        EXPECT_LT((copy.Position() - Vec3{5, 5}).Length(), 0.3);
    });
    // The original is inactive, and so is what the sequence has put last among the roots; the
    // flight begins when it is switched on.
    Scene::Roots().back()->SetActive(true);
    Advance(2);
    EXPECT_EQ(arrived, "ABA");
    Advance(2);
    // Finds active objects only, so the original, which is still there, does not count.
    EXPECT_FALSE(Scene::FindByType<FlyingObject>());
}

// The target moves after a second, and the flight must end where it is then and not where it was
// at the start. Both names give a view of the same type, but only the second ends at the 0.5 of
// the scale curve; the first keeps scale 1.
TEST_F(SharedWidgetsTest, ACurveFlightFollowsItsTarget) {
    for (auto [type, scale] : {std::pair{"FlyToTargetCurveAnimationView", 1.0f}, {"FlyToTargetCurveAnim", 0.5f}}) {
        auto& flight = Make<FlyToTargetCurveAnimationView>(fmt::format(R"({{"children": [{{"name": "Tray"}},
            {{"{}": {{"FlyTarget": "#Tray", "scaleCurve": [[0, 1], [1, 0.5]], "selfDeactivate": true}}}}]}})",
                                                                       type));
        int arrivals = 0;
        flight.OnCompleteEvent.Add(owner, [&] { ++arrivals; });
        Advance(1);
        flight.FlyTarget->SetPosition({3, 2});
        Advance(1.1);
        EXPECT_LT((flight.Object().Position() - Vec3{3, 2}).Length(), 0.01) << type;
        EXPECT_EQ(flight.Object().LocalScale().x, scale) << type;
        EXPECT_EQ(arrivals, 1) << type;
    }
}

struct SpriteButtonTest : Tests::StageTest {};

TEST_F(SpriteButtonTest, APressIsAClickOrAHold) {
    auto& button = SceneObject::Create("button").Add<BtnHandler>();
    std::string heard;
    button.OnClick.Add(button, [&] { heard += "click"; });
    button.OnHoldClick.Add(button, [&] { heard += "hold"; });
    button.OnDisabledClick.Add(button, [&] { heard += "disabled"; });
    // Plays a whole press through the handler interfaces, without a pointer in the scene.
    // willClick is false when the finger is lifted elsewhere. Hands over what was heard and
    // empties it for the next press.
    auto press = [&](double seconds, bool endsOnIt = true) {
        static_cast<PressHandler&>(button).OnPointerDown({});
        Advance(seconds);
        static_cast<HoverHandler&>(button).OnPointerHover({});
        static_cast<PressHandler&>(button).OnPointerUp({.willClick = endsOnIt});
        return std::exchange(heard, {});
    };
    EXPECT_EQ(press(0.2), "click");
    // A long press is a hold and not a click as well.
    EXPECT_EQ(press(1.2), "hold");
    EXPECT_EQ(press(0.2, false), "");
    // Stays up to the end of the test, so the disabled button is also pressed under the crown and
    // still answers.
    Get<ILoadingManager>().DisplayCrownLoading();
    EXPECT_EQ(press(1.2), "") << "under the crown";
    button.SetEnabledBtn(false);
    EXPECT_EQ(press(0.2), "disabled");
}
