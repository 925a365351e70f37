/*
 * Shows a sprite button's state: the pressed sprite from pointer down to pointer up, otherwise the
 * default or the inactive one. Its own reactions go through AddEntry, which is open to other code
 * too.
 */
#include "app/core/components/SimpleSpriteButton.h"

#include "runtime/input/Collider.h"

namespace App {

void SimpleSpriteButton::Awake() {
    AddEntry(PointerEventKind::Down, [this](auto&) { _targetRenderer->SetSprite(_pressedImage); });
    AddEntry(PointerEventKind::Up, [this](auto&) { ShowAtRest(); });
}

void SimpleSpriteButton::SetButtonActive(bool active) {
    _isActive = active;
    if (auto* collider = Get<Collider>()) collider->SetEnabled(active);
    // Also replaces the pressed sprite when the button is switched during a press.
    ShowAtRest();
}

void SimpleSpriteButton::ShowAtRest() {
    _targetRenderer->SetSprite(_isActive ? _defaultImage : _inactiveImage);
}

void SimpleSpriteButton::AddEntry(PointerEventKind kind, std::function<void(const PointerEvent&)> action) {
    Object().GetOrAdd<EventTrigger>().Add(kind, *this, std::move(action));
}

EXPOSE(SimpleSpriteButton, Component, _targetRenderer, _defaultImage, _pressedImage, _inactiveImage, SetButtonActive)

}
