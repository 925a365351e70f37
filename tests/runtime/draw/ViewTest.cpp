/*
 * Checks how a camera maps pixels to world units and back, through its place, size and turn.
 */
#include "DrawTest.h"

namespace Tests {

TEST_F(DrawTest, PointsFromScreenToWorldAndBack) {
    Screen::SetSize({1600, 1200});
    auto& object = SceneObject::Create("camera");
    auto& camera = object.Add<Camera>();
    camera.SetSize(3);
    object.SetPosition({10, 5});
    struct Case {
        std::string_view what;
        float rotation;
        Vec2 screen, world;
    };
    // A size of 3 shows 6 units on 1200 pixels, so 200 pixels make a unit. The right edge is 4
    // units from the middle; turned by 90 degrees, that is 4 up: {10, 9}.
    for (auto& [what, rotation, screen, world] :
         {Case{"middle", 0, {800, 600}, {10, 5}}, Case{"lower left", 0, {0, 0}, {6, 2}},
          Case{"upper right", 0, {1600, 1200}, {14, 8}}, Case{"right, turned", 90, {1600, 600}, {10, 9}}}) {
        object.SetRotation(rotation);
        View view = Camera::MainView();
        Vec2 there = view.ScreenToWorld(screen), back = view.WorldToScreen(world);
        EXPECT_NEAR((there - world).Length(), 0, 1e-4) << what;
        EXPECT_NEAR((back - screen).Length(), 0, 0.1) << what;
    }
    object.SetRotation(0);
    auto& panel = SceneObject::Create("panel");
    RectLayout rect;
    rect.sizeDelta = {2, 1};
    panel.SetRect(rect);
    panel.SetPosition({10, 5});
    // The panel ends 1 unit, or 200 pixels, right of the middle: at 1000.
    EXPECT_TRUE(camera.GetView().IsInRectangle(panel, {990, 690}));
    EXPECT_FALSE(camera.GetView().IsInRectangle(panel, {1010, 690}));
    Screen::SetSize({1920, 1080});
}

}
