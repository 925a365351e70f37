// Switches a button off when it is clicked: for a moment, or until its action has finished.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"
#include "runtime/ui/Button.h"

namespace App {

class ManualDoubleClickProtectorView : public Component {
public:
    Command<> OnActionFinished; // its owner says so, unless there is the timer

private:
    void Awake() override;

    Ref<Button> _button;
    bool _enableWithTimer = false;
};

}
