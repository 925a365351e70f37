// Two kinds of buttons beside the kit's: one that acts while it is held, and one that is a sprite in the world.
#pragma once

#include "app/Runtime.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/EventTrigger.h"

namespace App {

// Beside a Button.
class PointerDownUpHandler : public Component, public PressHandler, public HoverHandler {
public:
    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override { Release(); }
    void OnPointerExit(const PointerEvent&) override { Release(); }

    Event<> onPointerDown, onPointerUp, whilePointerPressed; // the last one once a frame

private:
    void OnDisable() override { StopRoutines(); }
    Routine Hold();
    void Release();
};

// Beside a Collider.
class SimpleSpriteButton : public Component {
public:
    void SetButtonActive(bool active);
    void AddEntry(PointerEventKind kind, std::function<void(const PointerEvent&)> action);

private:
    void Awake() override;
    void ShowAtRest();

    Ref<SpriteRenderer> _targetRenderer;
    Asset<Sprite> _defaultImage, _pressedImage, _inactiveImage;
    bool _isActive = true;
};

}
