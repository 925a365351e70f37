// Moves what is larger than itself under the finger: exactly while it is held, gliding when it is let go, and elastic
// at the ends. Give it a RectMask to cut what sticks out.
#pragma once

#include "runtime/core/Tween.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/templates/Event.h"

namespace Runtime {

class ScrollBar;

class ScrollView : public Component, public DragHandler, public WheelHandler {
public:
    Event<> onScroll; // whenever the content has moved

    SceneObject& Content() const { return *_content; }
    void SetContent(SceneObject& content) { _content = &content; }

    // 0 to 1 from the left and from the bottom, beyond that while an end is pulled. Content that fits is at the start:
    // left and top.
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);
    void SetHorizontalPosition(float x) { SetNormalizedPosition({x, NormalizedPosition().y}); }
    void SetVerticalPosition(float y) { SetNormalizedPosition({NormalizedPosition().x, y}); }
    Vec2 ContentPosition() const { return _content->AnchoredPosition(); }
    void SetContentPosition(Vec2 position);
    // The least move that shows all of an element.
    void ShowElement(const SceneObject& element, float seconds = 0);

    // Also while a drag goes on: the content keeps its place, and follows again from there.
    void SetHorizontal(bool on) { _horizontal = on; }
    void SetVertical(bool on) { _vertical = on; }
    void StopMoving() { _velocity = _wheelRest = {}; }
    bool IsDragging() const { return _isDragging; }

    bool CanDrag() const override { return IsActiveAndEnabled() && (_horizontal || _vertical); }
    bool TakesDrag(Vec2 direction) const override;
    bool OnTouched(const PointerEvent& event) override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    bool OnWheel(const PointerEvent& event) override;

protected:
    void Start() override;
    void LateUpdate() override;
    void OnDisable() override;

private:
    Box ViewArea() const { return Object().LocalRect(); }
    Box ContentArea() const; // in this object's units
    Vec2 Room() const;       // how far the content can go
    Vec2 Overshoot() const;  // what it has to move back by
    void MoveBy(Vec2 way);   // in this object's units
    void KeepInside();
    float Step(float back, float& velocity, float& wheelRest, float time) const;
    void ShowBars();

    Ref<SceneObject> _content;
    bool _horizontal = false, _vertical = true;
    bool _inertia = true, _elastic = true;
    Ref<ScrollBar> _horizontalBar, _verticalBar;

    bool _isDragging = false;
    Vec2 _free, _velocity, _wheelRest, _lastPosition;
    std::pair<Vec2, Vec2> _lastSizes; // content, view
    TweenHandle _showing;
};

}
