/*
 * Holds the object at the offset from the pointer that it had when the drag began, moving it in
 * world space, while the remembered place is an anchored position in the plain settings. Start
 * reads back what OnDragEnd wrote, so the text form and SaveKey must stay the same for both.
 */
#include "app/Runtime.h"
#include "runtime/data/Settings.h"
#include "runtime/draw/Camera.h"
#include "runtime/input/PointerEvent.h"

#include <cstdio>

namespace App {

// Lets the player move its object, and can remember where to.
class CanvasElementDragger : public Component, public DragHandler {
    void Start() override {
        Vec2 saved;
        if (_savePosition && std::sscanf(Settings::Plain().Text(SaveKey()).c_str(), "%f:%f", &saved.x, &saved.y) == 2)
            Object().SetAnchoredPosition(saved);
    }
    void OnDragBegin(const PointerEvent& event) override { _mouseOffset = Object().Position().XY() - event.world; }
    void OnDrag(const PointerEvent& event) override {
        const Vec2 target = event.world + _mouseOffset;
        const Box screen = Camera::MainView().WorldBounds();
        // Where the object's position may lie: a screen 10 wide and an object 2 wide leave 8. A
        // target outside is dropped, not clamped.
        const Box room = Box::Around(screen.Center(), screen.Size() - Object().WorldRect().Size());
        if (!_useWindowSides || room.Contains(target)) Object().SetPosition(target);
    }
    void OnDragEnd(const PointerEvent&) override {
        const Vec2 position = Object().AnchoredPosition();
        if (_savePosition) Settings::Plain().SetText(SaveKey(), fmt::format("{}:{}", position.x, position.y));
    }
    std::string SaveKey() const { return Object().Parent()->Name() + Object().Name() + "CanvasElementDragger"; }

    bool _savePosition = false;
    bool _useWindowSides = true; // it stays on the screen
    Vec2 _mouseOffset;
};

EXPOSE(CanvasElementDragger, Component, _savePosition, _useWindowSides)

}
