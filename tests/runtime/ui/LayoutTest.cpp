/*
 * Layout groups, fitters and the canvas are given small pages as JSON, and the places and sizes
 * that result are compared. Show builds a page, Frames lets the layout run, and Places turns the
 * children into a short text that the tests can match. Coordinates start at the centre of the
 * parent with y upwards, so a group of 400x200 reaches from -200 to 200 and from -100 to 100.
 * Other tests change an element afterwards and check when the layout runs again.
 */
#include "runtime/ui/Layout.h"

#include "runtime/text/Text.h"
#include "tests/runtime/ui/UiTest.h"

using namespace Tests;

namespace {

class LayoutTest : public UiTest {
public:
    // "a(-50,0 100x40) b(...)": centres in the parent's coordinates, and sizes.
    static std::string Places(const SceneObject& group) {
        // The centre of the rectangle is added to the position, so elements with different pivots
        // compare alike. Inactive children are listed too.
        std::string all;
        for (SceneObject* child : group.Children()) {
            const Vec2 size = child->Size();
            const Vec2 center = child->LocalPosition().XY() + child->LocalRect().Center();
            all += fmt::format("{}{}({:g},{:g} {:g}x{:g})", all.empty() ? "" : " ", child->Name(), center.x, center.y,
                               size.x, size.y);
        }
        return all;
    }
};

}

TEST_F(LayoutTest, GroupsPlaceTheirElements) {
    // The hidden element is wider than the group, so counting it by mistake would shift the
    // others. The pivot of b lies in a corner to show that placing does not depend on it.
    constexpr std::string_view Children = R"("children": [
        { "name": "a", "rect": { "size": [100, 40] } },
        { "name": "hidden", "active": false, "rect": { "size": [500, 40] } },
        { "name": "b", "rect": { "size": [50, 80], "pivot": [0, 1] }, "LayoutElement": { "share": [1, 0] } } ])";
    struct Case {
        std::string_view what, group, expected;
    };
    // The first row takes 100 + 10 + 50 = 160 and starts at -80, so a is centred at -30 and b at
    // -80 + 110 + 25 = 55. With fitWidth, b has the one share and takes the 300 that a leaves. The
    // last grid names no columns: two cells of 150 fit into 400 and start at the upper left.
    for (auto& [what, group, expected] : {
             Case{"a row, in the middle", R"("HorizontalLayout": { "spacing": 10 })", "a(-30,0 100x40) b(55,0 50x80)"},
             Case{"overlapping", R"("HorizontalLayout": { "spacing": -20 })", "a(-15,0 100x40) b(40,0 50x80)"},
             Case{"from the lower left, with padding",
                  R"("HorizontalLayout": { "align": [0, 0], "padding": [10, 0, 0, 5] })",
                  "a(-140,-75 100x40) b(-65,-55 50x80)"},
             Case{"backwards", R"("HorizontalLayout": { "reverse": true })", "a(25,0 100x40) b(-50,0 50x80)"},
             Case{"one takes what is left", R"("HorizontalLayout": { "fitWidth": true })",
                  "a(-150,0 100x40) b(50,0 300x80)"},
             Case{"all share it", R"("HorizontalLayout": { "fillWidth": true, "fillHeight": true })",
                  "a(-100,0 200x200) b(100,0 200x200)"},
             Case{"a column", R"("VerticalLayout": { "spacing": 10 })", "a(0,45 100x40) b(0,-25 50x80)"},
             Case{"a grid", R"("GridLayout": { "cell": [60, 30], "spacing": [10, 10], "columns": 1 })",
                  "a(0,20 60x30) b(0,-20 60x30)"},
             Case{"a grid as wide as there is room", R"("GridLayout": { "cell": [150, 30], "align": [0, 1] })",
                  "a(-125,85 150x30) b(25,85 150x30)"},
         }) {
        auto& shown = Show(fmt::format(R"({{ "rect": {{ "size": [400, 200] }}, {}, {} }})", group, Children));
        Frames();
        std::string places = Places(shown);
        auto hidden = places.find("hidden"), next = places.find(" b(");
        // Removes the hidden element with the space before it and keeps the one before b. In "a(0)
        // hidden(1) b(2)" hidden is at 5 and next at 14, so 10 characters go from 4 on. Its place
        // is left unchecked because the layout skips it.
        places.erase(hidden - 1, next - hidden + 1);
        EXPECT_EQ(places, expected) << what;
        shown.DestroyNow();
    }
}

TEST_F(LayoutTest, ListsGrowWithWhatIsInThem) {
    auto& list = Show(
        R"({ "rect": { "size": [300, 10], "pivot": [0.5, 1] }, "VerticalLayout": { "spacing": 5, "padding": 10, "fitHeight": true },
        "ContentFitter": { "height": true }, "children": [
          { "name": "row", "rect": { "size": [280, 10] }, "HorizontalLayout": {}, "children": [ { "name": "x", "rect": { "size": [20, 60] } } ] },
          { "name": "text", "rect": { "size": [280, 10] }, "Text": { "text": "one", "wrap": true, "size": 20 } } ] })");
    Frames();
    const float line = list.Find("text")->Size().y;
    EXPECT_GT(line, 15);
    // The row grows from 10 to the 60 of its element; then come one line of text, the spacing of 5
    // and the padding of 10 above and below.
    EXPECT_EQ(list.Size().y, 60 + line + 5 + 20);

    // The taller text must reach the list's own height within a single call of Frames, not one
    // step later.
    list.Find("text")->Get<Text>()->SetText("one<br>two");
    Frames();
    EXPECT_NEAR(list.Size().y, 60 + 2 * line + 5 + 20, 0.5) << "in the frame that changed the text";

    list.Find("row/x")->SetSize({20, 100});
    // The change lies two levels down and no frame runs, so Now has to lay out the nested row
    // before the list can add up its height.
    Layout::Now(list);
    EXPECT_NEAR(list.Size().y, 100 + 2 * line + 5 + 20, 0.5) << "asked for now";
}

TEST_F(LayoutTest, ElementsMayBeMovedUntilSomethingChanges) {
    auto& row = Show(R"({ "rect": { "size": [400, 200] }, "HorizontalLayout": {}, "children": [
        { "name": "a", "rect": { "size": [100, 40] } }, { "name": "b", "rect": { "size": [100, 40] }, "LayoutElement": {} } ] })");
    Frames();
    SceneObject& a = *row.Find("a");
    const Vec2 place = a.AnchoredPosition();
    // Frames alone must not put the element back, or the layout would fight with animations that
    // move it.
    a.SetAnchoredPosition(place + Vec2{0, 50});
    Frames();
    EXPECT_EQ(a.AnchoredPosition(), (place + Vec2{0, 50})) << "an animation goes on undisturbed";
    // Ignoring b changes the group, so it is laid out again: a loses its offset and is centred
    // alone, while b stays at 50 where it was last placed.
    row.Find("b")->Get<LayoutElement>()->SetIgnored(true);
    Frames();
    EXPECT_EQ(Places(row), "a(0,0 100x40) b(50,0 100x40)");
}

TEST_F(LayoutTest, ElementsFitTheScreenAndTheirParent) {
    auto& page = Show(R"({ "rect": { "size": [400, 200] }, "children": [
        { "name": "height", "rect": { "size": [100, 1] }, "AspectFitter": { "ratio": 2 } },
        { "name": "width", "rect": { "size": [1, 100] }, "AspectFitter": { "ratio": 2, "mode": "Width" } },
        { "name": "inside", "rect": {}, "AspectFitter": { "ratio": 1, "mode": "Inside" } },
        { "name": "around", "rect": {}, "AspectFitter": { "ratio": 1, "mode": "Around" } } ] })");
    Frames();
    // The default mode derives the height, 100 / 2 = 50, and "Width" the width, 100 * 2 = 200. In
    // a parent of 400x200 a square inside has sides of 200, and one around it has 400.
    EXPECT_EQ(Places(page), "height(0,0 100x50) width(0,0 200x100) inside(0,0 200x200) around(0,0 400x400)");

    struct Case {
        CanvasFit fit;
        Vec2 size;
    };
    Screen::SetSize({2400, 1080});
    // The canvas is designed for 1920x1080. Fitting the width scales by 2400 / 1920 = 1.25, which
    // leaves a height of 1080 / 1.25 = 864. Inside takes the smaller scale, here that of the
    // height, so the whole design stays visible.
    for (auto& [fit, size] : {Case{CanvasFit::Height, {2400, 1080}}, Case{CanvasFit::Width, {1920, 864}},
                              Case{CanvasFit::Inside, {2400, 1080}}}) {
        canvas.SetFit(fit);
        EXPECT_NEAR((canvas.Object().Size() - size).Length(), 0, 0.1) << EnumName(fit);
    }
    // The size is set on Screen and not on an object of this test, so it is put back at the end.
    Screen::SetSize({1920, 1080});
}
