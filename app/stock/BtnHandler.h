// A button in the world: a sprite with a collider. What lies over it on a canvas keeps the pointer away.
#pragma once

#include "app/Runtime.h"
#include "runtime/draw/Sprite.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/streams/Container.h"
#include "runtime/templates/Event.h"

namespace App {

class ILoadingManager;

class BtnHandler : public Component, public PressHandler, public HoverHandler {
public:
    bool EnabledBtn() const { return IsEnabled(); }
    void SetEnabledBtn(bool enabled);

    Asset<Sprite> Normal, Highlight, Pressed, Disabled; // all but the first may be left out
    float HoldInterval = 1;
    Event<> OnClick, OnHoldClick, OnDisabledClick; // a press that was held is no click

private:
    void Start() override { SetEnabledBtn(EnabledBtn()); }
    void OnPointerDown(const PointerEvent&) override;
    void OnPointerHover(const PointerEvent&) override;
    void OnPointerExit(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent& event) override;
    void ShowSprite(const Asset<Sprite>& sprite) const;

    Injected<ILoadingManager> _loadingManager;
    bool _mouseDown = false, _holdEventSent = false;
    double _holdEventTime = 0;
};

}
