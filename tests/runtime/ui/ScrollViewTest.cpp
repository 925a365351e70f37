/*
 * Drives a scrolling column with a simulated finger and wheel and compares where its content ends
 * up. The fixture builds the page once for each test, and Place() is the one number that most
 * checks rest on. The finger's steps take a frame each, so the distance between two moves is also
 * its speed, which decides how the content glides on after the release. Glides and springs need
 * time, which Advance() gives them before a resting place is checked.
 */
#include "runtime/ui/ScrollView.h"

#include "runtime/ui/Button.h"
#include "runtime/ui/Mask.h"
#include "runtime/ui/Slider.h"
#include "tests/runtime/ui/UiTest.h"

using namespace Tests;

namespace {

// A column of ten buttons, 400 of its 1000 high.
class ScrollViewTest : public UiTest {
public:
    // The members below are initialised before this body runs, so the page exists when the first
    // frame lays it out.
    ScrollViewTest() { Frames(); }
    // Grows as the content moves up, that is, as the list is scrolled towards its end.
    float Place() const { return view.ContentPosition().y; }

    SceneObject& page = Show(R"({ "rect": { "size": [300, 400] }, "Image": {}, "RectMask": {},
        "ScrollView": { "content": "#content", "verticalBar": "#bar" }, "children": [
          { "name": "content", "rect": { "anchor": "top", "pivot": [0.5, 1], "size": [200, 1000] } },
          { "name": "bar", "rect": { "position": [140, 0], "size": [20, 400] }, "Image": {}, "ScrollBar": { "handle": "#bar/handle" },
            "children": [ { "name": "handle", "rect": { "anchor": "stretch" } } ] } ] })");
    // The order of these members matters: view is taken from page, and content from view.
    ScrollView& view = *page.Get<ScrollView>();
    SceneObject& content = view.Content();
};

}

TEST_F(ScrollViewTest, ContentStaysUnderTheFingerAndGlidesOn) {
    Down({0, -120});
    Move({0, -100}); // now it is a drag
    // Taken after the move that turned the touch into a drag, so the loop measures only what
    // follows: at y = -90 the content must have gone 10, at y = 100 it must have gone 200.
    const float start = Place();
    for (int y = -90; y <= 100; y += 10) {
        Move({0, float(y)});
        EXPECT_NEAR(Place() - start, float(y + 100), 0.01) << "exactly";
        EXPECT_EQ(view.ContentPosition().x, 0) << "only where it scrolls";
    }
    Up({0, 100});
    const float let = Place();
    Frames();
    // The last moves were 10 a frame, so the first frame after the release should bring about 10
    // more.
    EXPECT_NEAR(Place() - let, 10, 2) << "as fast as the finger was";
    Advance(0.3);
    EXPECT_GT(Place(), let + 80);
    Down({0, 0});
    const float held = Place();
    Frames(10);
    EXPECT_EQ(Place(), held) << "a touch stops it";
    // The 30 frames of rest before the release let the speed die away; without them the content
    // would glide on from the 20 it was moved.
    Move({0, 20}), Frames(30), Up({0, 20});
    Frames();
    EXPECT_NEAR(Place(), held + 20, 0.01) << "a finger that rests throws nothing";
}

TEST_F(ScrollViewTest, EndsAreElastic) {
    const float top = Place();
    Down({0, 100});
    Move({0, 0}), Move({0, -200});
    // Pulling down at the top moves the content below its resting place, so top - Place() is
    // positive. The last move alone asks for 200.
    const float pulled = top - Place();
    EXPECT_GT(pulled, 50);
    EXPECT_LT(pulled, 200) << "gives way less than the finger asks for";
    Up({0, -200});
    Advance(1);
    EXPECT_NEAR(Place(), top, 0.01);
    // Four drags of 340 ask for 1360, more than twice the 600 there are to scroll, so the content
    // surely runs into its lower end.
    for (int i = 0; i < 4; ++i)
        Drag({0, -150}, {0, 190}, 4);
    Advance(2);
    EXPECT_NEAR(view.NormalizedPosition().y, 0, 1e-4) << "thrown against the lower end";
}

TEST_F(ScrollViewTest, PositionsAreRead) {
    struct Case {
        std::string_view what;
        std::function<void()> act;
        float position;
    };
    // The second that passes lets a movement started by the wheel come to rest before the position
    // is read.
    auto wheel = [&](float notches) { Post(Kind::Wheel, {}, {0, notches}), Advance(1); };
    // The cases run in order on the same view, each from where the one before has left it. The
    // column hides 600 of its 1000, so a notch of 130 from the middle gives 0.5 + 130 / 600. The
    // tap on the bar leads to the end, 600 down; once the content is 1600 high, 1200 are hidden,
    // and the same 600 are half of them.
    for (auto& [what, act, position] :
         {Case{"starts at the top", [] {}, 1}, Case{"0 is the bottom", [&] { view.SetVerticalPosition(0); }, 0},
          Case{"half",
               [&] {
                   view.SetNormalizedPosition({0, 0.5f});
               },
               0.5f},
          Case{"the wheel", [&] { wheel(1); }, 0.5f + 130.0f / 600},
          Case{"its bar",
               [&] {
                   Tap({140, -195});
               },
               0},
          Case{"a grown list keeps its place",
               [&] {
                   content.SetSize({200, 1600});
               },
               0.5f},
          Case{"content that fits is at the top",
               [&] {
                   content.SetSize({200, 100});
               },
               1}}) {
        act();
        Frames();
        EXPECT_NEAR(view.NormalizedPosition().y, position, 0.002) << what;
    }
}

TEST_F(ScrollViewTest, ButtonsInItCanBeTappedAndDragged) {
    int clicks = 0;
    auto& button = AddPicture<Button>("button", {200, 100}, {0, 0}, &content);
    button.onClick.Add(button, [&] { ++clicks; });
    // The button is in the middle of the content, from -350 to -250, and the page ends at -200.
    // Moving up by 150 is just enough, which puts the button's lower edge at -200, or -2 in world
    // units.
    view.ShowElement(button.Object());
    Frames();
    EXPECT_NEAR(button.Object().WorldRect().min.y, -2, 0.01) << "as far as it takes to be seen";
    Tap({0, -150});
    EXPECT_EQ(clicks, 1);
    Drag({0, -150}, {0, 0});
    EXPECT_EQ(clicks, 1) << "a drag is no click";
    view.SetVerticalPosition(1);
    Frames();
    // Back at the top the button lies around -300 again, so the tap would hit it if the mask did
    // not end at -200.
    Tap({0, -300});
    EXPECT_EQ(clicks, 1) << "cut away by the mask";

    Down({0, 0});
    Move({0, 50});
    view.SetVertical(false);
    const float held = Place();
    Move({0, 100});
    EXPECT_EQ(Place(), held) << "switched off during the drag";
    view.SetVertical(true);
    // The finger has gone 60 since the content last moved, but only the 10 since scrolling was
    // allowed again may count, or the content would jump.
    Move({0, 110});
    EXPECT_NEAR(Place(), held + 10, 0.01) << "goes on from there";
}

TEST_F(ScrollViewTest, RowsAndTheirListShareTheFinger) {
    // The content's centre is at -300, so 400 above it the row lies around 100, where both drags
    // begin. Its cards are 600 wide in a view of 200, which leaves it room to move sideways.
    SceneObject& row = Add("row", {200, 200}, {0, 400}, &content);
    row.Add<Image>();
    auto& rowView = row.Add<ScrollView>();
    rowView.SetHorizontal(true);
    rowView.SetVertical(false);
    rowView.SetContent(Add("cards", {600, 200}, {200, 0}, &row));
    Frames();
    struct Case {
        std::string_view what;
        Vec2 way;
        bool movesRow, movesList;
    };
    // Neither way is quite straight: the larger part of the movement decides which of the two
    // views takes the drag, and the other one must not move at all.
    for (auto& [what, way, movesRow, movesList] :
         {Case{"along the row", {-80, 20}, true, false}, Case{"along the list", {10, 60}, false, true}}) {
        const Vec2 cards = rowView.ContentPosition(), list = view.ContentPosition();
        Drag({0, 100}, Vec2{0, 100} + way);
        EXPECT_EQ(rowView.ContentPosition() != cards, movesRow) << what;
        EXPECT_EQ(view.ContentPosition() != list, movesList) << what;
        // Lets the first case's glide end, so that the second does not mistake it for an effect of
        // its own drag.
        Advance(2);
    }
}
