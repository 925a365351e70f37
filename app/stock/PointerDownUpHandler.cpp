/*
 * Turns a press on an interactable Button into events, with the routine Hold repeating one of them
 * until release, pointer exit or disabling.
 */
#include "app/stock/PointerDownUpHandler.h"

namespace App {

EXPOSE(PointerDownUpHandler, Component, onPointerDown, onPointerUp, whilePointerPressed)

void PointerDownUpHandler::OnPointerDown(const PointerEvent&) {
    if (auto* button = Get<Button>(); !IsActiveAndEnabled() || !button || !button->IsInteractable()) return;
    // Ends an earlier Hold, so that two never run together.
    StopRoutines();
    StartRoutine(Hold());
    onPointerDown.Invoke();
}

Routine PointerDownUpHandler::Hold() {
    for (;; co_await NextFrame())
        whilePointerPressed.Invoke();
}

void PointerDownUpHandler::Release() {
    StopRoutines();
    onPointerUp.Invoke();
}

}
