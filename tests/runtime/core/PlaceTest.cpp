/*
 * Checks how the place, rotation, scale and rectangle of a scene object combine with those of its
 * parents. Numbers are traced through one parent and child, then an object changes parents, then
 * rectangles are laid out on a scaled canvas. The last test counts change notices with a small
 * component, so there the order of writes and reads is part of what is checked.
 */
#include "tests/Fixture.h"

using namespace Tests;

namespace {

using PlaceTest = WorldTest;

struct MoveCounter : Component {
    int moves = 0;
    void OnTransformChanged() override { ++moves; }
};

void ExpectNear(Vec3 is, Vec3 expected, std::string_view what) {
    EXPECT_NEAR((is - expected).Length(), 0, 1e-4) << what << ": " << is.x << ", " << is.y << ", " << is.z;
}

}

TEST_F(PlaceTest, ChildrenFollowTheirParents) {
    auto& parent = SceneObject::Create("parent");
    auto& child = SceneObject::Create("child", &parent);
    parent.SetLocalPosition({10, 0, 1});
    parent.SetLocalRotation(90);
    parent.SetLocalScale({2, 3, 1});
    child.SetLocalPosition({1, 1, 1});
    // Scale comes first, then the turn, then the move: (1, 1, 1) becomes (2, 3, 1), turned by 90
    // degrees (-3, 2, 1), and from (10, 0, 1) that leads to (7, 2, 2).
    ExpectNear(child.Position(), {7, 2, 2}, "turned, scaled and moved");
    // The same way backwards: less the parent's place (0, 4, -1), turned back (4, 0, -1), divided
    // by the scale (2, 0, -1).
    child.SetPosition({10, 4, 0});
    ExpectNear(child.LocalPosition(), {2, 0, -1}, "from the world");
    child.SetRotation(45);
    EXPECT_NEAR(child.LocalRotation().z, 315, 1e-3) << "0 to 360";
    child.SetLocalRotation(0);
    ExpectNear(child.LossyScale(), {2, 3, 1}, "accumulated");
    // A negative scale on one axis reverses the sense of turning, so the child's 30 degrees are
    // taken off the parent's 90.
    parent.SetLocalScale({-1, 1, 1});
    child.SetLocalRotation(30);
    EXPECT_NEAR(child.Rotation(), 60, 1e-3) << "mirrored: turns the other way";
}

TEST_F(PlaceTest, AnObjectKeepsItsPlaceBelowANewParent) {
    struct Case {
        std::string_view what;
        float turn;
        Vec3 scale;
    };
    // The parent that scales both axes differently is not turned. Together the two would call for
    // a skew, which a place, a rotation and a scale cannot express.
    for (auto& [what, turn, scale] : {Case{"turned", 30, {1, 1, 1}}, Case{"scaled", 0, {0.01f, 0.02f, 1}},
                                      Case{"mirrored", 200, {-2, 2, 1}}, Case{"upside down", 10, {1, -1, 1}}}) {
        auto& parent = SceneObject::Create("parent");
        parent.SetLocalPosition({3, -4, 2});
        parent.SetLocalRotation(turn);
        parent.SetLocalScale(scale);
        auto& object = SceneObject::Create("object");
        object.SetRect({.sizeDelta = {30, 20}});
        object.SetLocalPosition({1, 2, 5});
        object.SetLocalScale({2, 0.5f, 1});
        Box before = object.WorldRect();
        object.SetParent(&parent);
        ExpectNear(object.Position(), {1, 2, 5}, what);
        EXPECT_NEAR((object.WorldRect().min - before.min).Length(), 0, 1e-3) << what;
        EXPECT_NEAR((object.WorldRect().max - before.max).Length(), 0, 1e-3) << what;
        // Without a parent the scale must read 2 again, sign included, or the mirroring would have
        // stuck to the object.
        object.SetParent(nullptr);
        EXPECT_NEAR(object.LossyScale().x, 2, 1e-4) << what;
        object.SetParent(&parent, false);
        ExpectNear(object.Position(), parent.ToWorld().Apply(Vec3{1, 2, 5}), "on request it moves along");
    }
}

TEST_F(PlaceTest, RectanglesFollowTheirAnchors) {
    auto& canvas = SceneObject::Create("canvas");
    canvas.SetLocalScale(0.01f);
    canvas.SetRect({.sizeDelta = {1920, 1080}});
    auto& panel = SceneObject::Create("panel", &canvas);
    struct Case {
        std::string_view what;
        RectLayout rect;
        Vec2 size;
        Vec3 position; // of the pivot, from the canvas' centre
    };
    // Anchors are fractions of the canvas. Top right: the corner is at (960, 540), less (10, 20)
    // gives (950, 520). Stretched: 1920 - 40 and 1080 - 80 give 1880 by 1000.
    for (auto& [what, rect, size, position] : {
             Case{"centre", {}, {100, 100}, {0, 0}},
             Case{"top right corner, by its own",
                  {{1, 1}, {1, 1}, {1, 1}, {-10, -20}, {200, 100}},
                  {200, 100},
                  {950, 520}},
             Case{"stretched, with margins", {{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {-40, -80}}, {1880, 1000}, {0, 0}},
             Case{"left half", {{0, 0}, {0.5f, 1}, {0, 0}, {0, 0}, {0, 0}}, {960, 1080}, {-960, -540}},
         }) {
        panel.SetRect(rect);
        ExpectNear(Vec3(panel.Size()), Vec3(size), what);
        ExpectNear(panel.LocalPosition(), position, what);
        ExpectNear(panel.Position(), position * 0.01f, what);
        panel.SetSize({300, 200});
        ExpectNear(Vec3(panel.Size()), {300, 200}, what);
        // The canvas has a scale of 0.01, so 1 in the world is 100 in its units.
        panel.SetPosition({1, 2, 0});
        ExpectNear(panel.LocalPosition(), {100, 200}, what);
        panel.SetOffsets({10, 20}, {-10, -20});
        ExpectNear(Vec3(panel.OffsetMin()), {10, 20}, what);
        ExpectNear(Vec3(panel.OffsetMax()), {-10, -20}, what);
    }
    panel.SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    canvas.SetSize({1000, 500});
    EXPECT_EQ(panel.Size(), Vec2(1000, 500)) << "in the same call";
    EXPECT_THROW(SceneObject::Create("plain").Rect(), std::logic_error);
}

TEST_F(PlaceTest, OnlyChangesAreComputedAnew) {
    auto& parent = SceneObject::Create("parent");
    auto& child = SceneObject::Create("child", &parent);
    auto& counter = child.Add<MoveCounter>();
    unsigned version = child.TransformVersion();
    parent.SetLocalPosition(parent.LocalPosition());
    EXPECT_EQ(child.TransformVersion(), version);
    EXPECT_EQ(counter.moves, 0);
    parent.SetLocalPosition({1, 0});
    parent.SetLocalPosition({2, 0});
    child.SetLocalPosition({1, 0});
    // Three writes, two to the parent and one to the child, give one notice, since no place is
    // read between them. Position() may only be called after this check.
    EXPECT_EQ(counter.moves, 1) << "nobody has looked in between";
    EXPECT_EQ(child.Position().x, 3);
    EXPECT_NE(child.TransformVersion(), version);
}
