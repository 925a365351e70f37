/*
 * Runs two buttons. One starts a routine at the press that fires an event each frame until
 * release, exit or disabling stops it; the other swaps its sprite on pointer events from an
 * EventTrigger.
 */
#include "app/core/components/Buttons.h"

#include "runtime/input/Collider.h"

namespace App {

void PointerDownUpHandler::OnPointerDown(const PointerEvent&) {
    if (auto* button = Get<Button>(); !IsActiveAndEnabled() || !button || !button->IsInteractable()) return;
    // Ends a hold that is still running; otherwise a second press would fire whilePointerPressed
    // twice a frame.
    StopRoutines();
    StartRoutine(Hold());
    onPointerDown.Invoke();
}

Routine PointerDownUpHandler::Hold() {
    // The wait is the loop's step, so the first call comes before any wait.
    for (;; co_await NextFrame())
        whilePointerPressed.Invoke();
}

void PointerDownUpHandler::Release() {
    StopRoutines();
    onPointerUp.Invoke();
}

void SimpleSpriteButton::Awake() {
    AddEntry(PointerEventKind::Down, [this](auto&) { _targetRenderer->SetSprite(_pressedImage); });
    AddEntry(PointerEventKind::Up, [this](auto&) { ShowAtRest(); });
}

void SimpleSpriteButton::SetButtonActive(bool active) {
    _isActive = active;
    if (auto* collider = Get<Collider>()) collider->SetEnabled(active);
    ShowAtRest();
}

void SimpleSpriteButton::ShowAtRest() {
    _targetRenderer->SetSprite(_isActive ? _defaultImage : _inactiveImage);
}

void SimpleSpriteButton::AddEntry(PointerEventKind kind, std::function<void(const PointerEvent&)> action) {
    // Entries share one trigger, which the first of them adds if there is none.
    Object().GetOrAdd<EventTrigger>().Add(kind, *this, std::move(action));
}

EXPOSE(PointerDownUpHandler, Component, onPointerDown, onPointerUp, whilePointerPressed)
EXPOSE(SimpleSpriteButton, Component, _targetRenderer, _defaultImage, _pressedImage, _inactiveImage, SetButtonActive)

}
