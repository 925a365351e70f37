/*
 * Turns pointer events on a sprite into clicks, holds and presses on a disabled button. Pressing
 * starts a timer, hovering sends the hold once the time is up, and releasing or leaving resets the
 * button through SetEnabledBtn.
 */
#include "app/stock/BtnHandler.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "runtime/draw/SpriteRenderer.h"

namespace App {

EXPOSE(BtnHandler, Component, Normal, Highlight, Pressed, Disabled, HoldInterval, OnClick, OnHoldClick, OnDisabledClick,
       SetEnabledBtn)

void BtnHandler::SetEnabledBtn(bool enabled) {
    SetEnabled(enabled);
    // Forgets the press, so a pointer that leaves and comes back does not go on with the hold.
    _mouseDown = false;
    ShowSprite(enabled || !Disabled ? Normal : Disabled);
}

void BtnHandler::OnPointerDown(const PointerEvent&) {
    if (!IsEnabled()) return;
    ShowSprite(Pressed);
    _mouseDown = true;
    _holdEventSent = false;
    // With HoldInterval 1, a press at 10.0 becomes a hold at the first hover event after 11.0.
    _holdEventTime = Time::Now() + HoldInterval;
}

void BtnHandler::OnPointerHover(const PointerEvent&) {
    if (!IsEnabled() || _loadingManager->IsCrownLoadingContainerActiveInHierarchy()) return;
    ShowSprite(_mouseDown && Pressed ? Pressed : Highlight);
    // The exchange stands last, so the flag is set only when the hold is really sent, and then
    // only once a press.
    if (_mouseDown && Time::Now() > _holdEventTime && !std::exchange(_holdEventSent, true)) OnHoldClick.Invoke();
}

void BtnHandler::OnPointerExit(const PointerEvent&) {
    if (IsEnabled()) SetEnabledBtn(true);
}

void BtnHandler::OnPointerUp(const PointerEvent& event) {
    if (!IsEnabled()) return OnDisabledClick.Invoke();
    // Leaves _holdEventSent alone, which the test for a click below still needs.
    SetEnabledBtn(true);
    if (_loadingManager->IsCrownLoadingContainerActiveInHierarchy())
        EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
    else if (event.willClick && !_holdEventSent)
        OnClick.Invoke();
}

void BtnHandler::ShowSprite(const Asset<Sprite>& sprite) const {
    if (sprite) Get<SpriteRenderer>()->SetSprite(sprite);
}

}
