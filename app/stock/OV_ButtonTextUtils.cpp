/*
 * Lowers the label on a press and puts it back on release, on disabling or when the focus changes.
 * _restY holds the height to return to and also tells that a press is on.
 */
#include "app/stock/OV_ButtonTextUtils.h"

#include "runtime/device/Device.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(OV_ButtonTextUtils, Component, _buttonText, _offsetY, _isActive)

void OV_ButtonTextUtils::Awake() {
    // Who leaves the game while pressing never lets go of the button.
    Device::OnFocus().DelayFrames().Subscribe(*this, &OV_ButtonTextUtils::Release);
}

void OV_ButtonTextUtils::OnPointerDown(const PointerEvent&) {
    // A second press must not take the lowered height for the resting one.
    if (!_isActive || !_buttonText || _restY) return;
    _restY = _buttonText->LocalPosition().y;
    MoveLabel(*_restY - _offsetY);
}

void OV_ButtonTextUtils::Release() {
    if (_restY && _buttonText) MoveLabel(*_restY);
    _restY.reset();
}

void OV_ButtonTextUtils::MoveLabel(float y) {
    _buttonText->SetLocalPosition({_buttonText->LocalPosition().x, y, 0});
}

}
