#pragma once

#include "app/Runtime.h"
#include "runtime/input/PointerEvent.h"

namespace App {

// Beside a Button: it acts while that is held.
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

}
