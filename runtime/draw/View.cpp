/*
 * Converts points between viewport, world and an object's local space for a view that may be
 * turned. The screen functions go through the viewport ones, so these two must stay exact
 * inverses.
 */
#include "runtime/draw/View.h"

#include "runtime/core/SceneObject.h"

namespace Runtime {

namespace {

Vec2 Turn(Vec2 v, float degrees) {
    if (degrees == 0) return v;
    float cosine = std::cos(Radians(degrees)), sine = std::sin(Radians(degrees));
    return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
}

}

Vec2 View::ViewportToWorld(Vec2 viewport) const {
    // Viewport 0 to 1 becomes -1 to 1 around the centre. Unturned, (1, 0.5) lies halfSize.x to the
    // right of it.
    return center + Turn((viewport * 2 - Vec2{1, 1}) * halfSize, rotation);
}

Vec2 View::WorldToViewport(Vec2 world) const {
    // Undoes the steps in reverse: move, turn back, then scale.
    Vec2 fromCenter = Turn(world - center, -rotation);
    return (Vec2{fromCenter.x / halfSize.x, fromCenter.y / halfSize.y} + Vec2{1, 1}) * 0.5f;
}

Vec2 View::ScreenToLocal(const SceneObject& object, Vec2 screen) const {
    return object.ToLocal().Apply(ScreenToWorld(screen));
}

bool View::IsInRectangle(const SceneObject& object, Vec2 screen) const {
    return object.LocalRect().Contains(ScreenToLocal(object, screen));
}

Box View::WorldBounds() const {
    Box bounds;
    // All four corners are needed once the view is turned: at 90 degrees, half sizes 9.6 and 5.4
    // give a box 10.8 wide and 19.2 high.
    for (Vec2 corner : {Vec2{0, 0}, Vec2{1, 0}, Vec2{1, 1}, Vec2{0, 1}})
        bounds.Include(ViewportToWorld(corner));
    return bounds;
}

}
