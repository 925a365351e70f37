/*
 * Switches its button off at each tap and back on as the template's flags say: on being enabled,
 * on the application's return to focus, or after a number of seconds. The flags work
 * independently, and with none set the button stays off until MakeButtonInteractable is called
 * from elsewhere.
 */
#include "app/features/store/PurchaseButton.h"

#include "runtime/core/Routine.h"
#include "runtime/device/Device.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(PurchaseButton, Component, _button, _makeInteractableOnEnable, _makeInteractableOnApplicationFocus,
       _makeInteractableAfterSeconds, _secondsBeforeInteractable, MakeButtonInteractable)

void PurchaseButton::Start() {
    _button->onClick.Add(*this, [this] { OnTap(); });
    if (_makeInteractableOnApplicationFocus) Device::OnFocus().Subscribe(*this, [this] { MakeButtonInteractable(); });
}

void PurchaseButton::OnEnable() {
    if (_makeInteractableOnEnable) MakeButtonInteractable();
}

void PurchaseButton::OnTap() {
    _button->SetInteractable(false);
    if (_makeInteractableAfterSeconds) After(*this, _secondsBeforeInteractable, [this] { MakeButtonInteractable(); });
}

}
