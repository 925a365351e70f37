// Moves a button's label down while the button is pressed.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/input/PointerEvent.h"

#include <optional>

namespace App {

class OV_ButtonTextUtils : public Component, public PressHandler {
public:
    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override { Release(); }

private:
    void Awake() override;
    void OnDisable() override { Release(); }
    void Release();
    void MoveLabel(float y);

    Ref<SceneObject> _buttonText;
    float _offsetY = 15;
    bool _isActive = true;
    std::optional<float> _restY; // while pressed
};

}
