// From the screen to the world and back.
#pragma once

#include "runtime/core/Math.h"

namespace Runtime {

class SceneObject;

// What a camera shows, and where. Screen points are pixels from the lower left corner; viewport points go from 0 to 1
// across what it draws into.
struct View {
    Vec2 center;
    float rotation = 0;        // degrees
    Vec2 halfSize{9.6f, 5.4f}; // world units
    Vec2 pixels{1920, 1080};

    Vec2 ViewportToWorld(Vec2 viewport) const;
    Vec2 WorldToViewport(Vec2 world) const;
    Vec2 ScreenToWorld(Vec2 screen) const { return ViewportToWorld({screen.x / pixels.x, screen.y / pixels.y}); }
    Vec2 WorldToScreen(Vec2 world) const { return WorldToViewport(world) * pixels; }
    // In the object's own coordinates.
    Vec2 ScreenToLocal(const SceneObject& object, Vec2 screen) const;
    bool IsInRectangle(const SceneObject& object, Vec2 screen) const;
    Box WorldBounds() const;
};

}
