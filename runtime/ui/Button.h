// Calls whoever listens when it is clicked.
#pragma once

#include "runtime/templates/Event.h"
#include "runtime/ui/Control.h"

namespace Runtime {

class Button : public Control {
public:
    Button() { _pressedScale = 0.94f; }

    Event<> onClick;

    void Click(); // as a player would
    void OnPointerClick(const PointerEvent&) override { Click(); }
};

}
