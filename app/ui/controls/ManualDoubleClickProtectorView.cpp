/*
 * Locks a button at each click and takes its unlocking from one source, the timer or
 * OnActionFinished.
 */
#include "app/ui/controls/ManualDoubleClickProtectorView.h"

namespace App {

namespace {

// Seconds.
constexpr double LockTime = 1.5;

}

EXPOSE(ManualDoubleClickProtectorView, Component, _button, _enableWithTimer)

void ManualDoubleClickProtectorView::Awake() {
    auto unlock = [this] { _button->SetInteractable(true); };
    _button->onClick.Add(*this, [this, unlock] {
        _button->SetInteractable(false);
        if (_enableWithTimer) After(*this, LockTime, unlock);
    });
    // With the timer on, OnActionFinished has no effect on the button.
    if (!_enableWithTimer) OnActionFinished.Subscribe(*this, unlock);
}

}
