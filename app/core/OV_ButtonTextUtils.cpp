/*
 * Moves a label between its rest height, taken at each enabling, and an offset from it. A focus
 * event brings it back to rest some frames later.
 */
#include "app/core/OV_ButtonTextUtils.h"

#include "runtime/device/Device.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(OV_ButtonTextUtils, Component, _buttonText, _offsetY, _isActive)

void OV_ButtonTextUtils::Awake() {
    // Who leaves the game while pressing never lets go of the button.
    Device::OnFocus().DelayFrames().Subscribe(*this, [this] { MoveLabel(0); });
}

void OV_ButtonTextUtils::OnEnable() {
    if (_buttonText) _restY = _buttonText->LocalPosition().y;
}

void OV_ButtonTextUtils::MoveLabel(float fromRest) {
    if (!_isActive || !_buttonText) return;
    // Counted from the rest height, not the present one, so repeated presses do not add up: rest
    // 40 and offset 15 give 25 each time.
    _buttonText->SetLocalPosition({_buttonText->LocalPosition().x, _restY + fromRest, 0});
}

}
