// Moves a button's label down while the button is pressed.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/input/PointerEvent.h"

namespace App {

class OV_ButtonTextUtils : public Component, public PressHandler {
public:
    void OnPointerDown(const PointerEvent&) override { MoveLabel(-_offsetY); }
    void OnPointerUp(const PointerEvent&) override { MoveLabel(0); }

private:
    void Awake() override;
    void OnEnable() override;
    // Without this, a label disabled while pressed would stay low, and the next OnEnable would
    // take that low place for its rest.
    void OnDisable() override { MoveLabel(0); }
    void MoveLabel(float fromRest);

    Ref<SceneObject> _buttonText;
    // Subtracted on a press, so a positive value moves the label down.
    float _offsetY = 15;
    bool _isActive = true;
    float _restY = 0;
};

}
