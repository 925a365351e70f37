// What components implement to hear of the mouse and of fingers. Each event goes to the innermost object below the
// pointer that has a handler of its kind, and there to all of them; disabled components hear it too.
#pragma once

#include "runtime/core/SceneObject.h"

namespace Runtime {

struct PointerEvent {
    int pointer = 0; // 0: mouse or first finger
    bool isTouch = false;
    Vec2 position, pressPosition; // pixels from the lower left corner of the screen
    Vec2 delta;                   // since this pointer's last event
    Vec2 world, worldDelta;       // as the camera shows it that shows what was pressed
    Vec2 wheel;                   // notches
    Ref<SceneObject> target;      // the innermost thing below the pointer
    bool willClick = false;       // of OnPointerUp: OnPointerClick follows
};

class PressHandler {
public:
    virtual ~PressHandler() = default;
    virtual void OnPointerDown(const PointerEvent&) {}
    // Follows every press, also when the pointer has left, the object can no longer be touched, or a drag begins.
    virtual void OnPointerUp(const PointerEvent&) {}
    virtual void OnPointerClick(const PointerEvent&) {} // released where it was pressed
};

class HoverHandler { // what lies around the innermost object hears it too
public:
    virtual ~HoverHandler() = default;
    virtual void OnPointerEnter(const PointerEvent&) {}
    virtual void OnPointerHover(const PointerEvent&) {} // each frame
    virtual void OnPointerExit(const PointerEvent&) {}
};

class DragHandler {
public:
    virtual ~DragHandler() = default;
    // Whether it follows a drag that starts in this direction. If no one does, the innermost that can drag gets it.
    virtual bool TakesDrag(Vec2 /*direction*/) const { return true; }
    virtual bool CanDrag() const { return true; }
    // A pointer came down on it or on something in it. True keeps the press from what lies in it.
    virtual bool OnTouched(const PointerEvent&) { return false; }
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnDragEnd(const PointerEvent&) {}
};

class WheelHandler {
public:
    virtual ~WheelHandler() = default;
    virtual bool OnWheel(const PointerEvent& event) = 0; // false hands it on to what lies around it
};

}
