// A button that takes one tap, and the next one only when its template's condition is met.
#pragma once

#include "app/Runtime.h"
#include "runtime/ui/Button.h"

namespace App {

class PurchaseButton : public Component {
public:
    void MakeButtonInteractable() { _button->SetInteractable(true); }

private:
    void Start() override;
    void OnEnable() override;
    void OnTap();

    Ref<Button> _button;
    bool _makeInteractableOnEnable = false, _makeInteractableOnApplicationFocus = false,
         _makeInteractableAfterSeconds = false;
    float _secondsBeforeInteractable = 3;
};

}
