/*
 * Turns the reasons for being on or off into a collider state and a picture. IsOn settles whether
 * a press is taken; _isLit adds whether one would reach the button, which LateUpdate finds out and
 * passes on through Refresh. Presses and releases go through virtual methods that by default swap
 * the picture, time the press and send its sounds.
 */
#include "engine/hud/SimpleButton.h"

#include "engine/core/signals/Audio.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SimpleButton, Component, mouseUpSprite, mouseDownSprite, disabledSprite, buttonUpSoundThreshold)

void SimpleButton::OnEnable() {
    spriteRenderer = Get<SpriteRenderer>();
    boxCollider2D = Get<Collider>();
    if (!mouseUpSprite && spriteRenderer) mouseUpSprite = spriteRenderer->GetSprite();
    Refresh();
}

void SimpleButton::Refresh() {
    // The collider follows IsOn alone, so a button that is merely out of reach looks disabled but
    // keeps its collider.
    if (boxCollider2D) boxCollider2D->SetEnabled(IsOn());
    Show((IsOn() && _isLit) || !disabledSprite ? mouseUpSprite : disabledSprite);
}

void SimpleButton::LateUpdate() {
    if (Block || !boxCollider2D) return;
    // The input is asked only for a button that is on but neither lit nor kept on.
    const bool isLit = IsOn() && (_isLit || _isKeptOn || InputSystem::Get().IsInReach(Object()));
    if (std::exchange(_isLit, isLit) != isLit) Refresh();
}

void SimpleButton::Show(const Asset<Sprite>& sprite) {
    if (sprite && spriteRenderer) spriteRenderer->SetSprite(sprite);
}

void SimpleButton::EnableButton() {
    if (Block) return;
    _isDisabled = false;
    Refresh();
}

void SimpleButton::DisableButton() {
    if (Block) return;
    _isDisabled = true;
    Refresh();
}

void SimpleButton::SetLocked(bool isLocked) {
    // The flag is stored even while Block is set; only the redraw is left out.
    if (std::exchange(_isLocked, isLocked) != isLocked && !Block) Refresh();
}

void SimpleButton::KeepOn(bool keep) {
    if (std::exchange(_isKeptOn, keep) != keep && !Block) Refresh();
}

void SimpleButton::SetMouseDown(const Asset<Sprite>& sprite) {
    SetMouseDownSprite(sprite);
    ShowPressed();
}

void SimpleButton::SetMouseUp(const Asset<Sprite>& sprite) {
    if (!Block && sprite) mouseUpSprite = sprite;
    ShowReleased();
}

void SimpleButton::SetMouseDownSprite(const Asset<Sprite>& sprite) {
    if (!Block && sprite) mouseDownSprite = sprite;
}

void SimpleButton::SetMouseUpSprite(const Asset<Sprite>& sprite) {
    if (Block || !sprite) return;
    mouseUpSprite = sprite;
    Refresh();
}

void SimpleButton::SetDisabledSprite(const Asset<Sprite>& sprite) {
    if (Block || !sprite) return;
    disabledSprite = sprite;
    // A lit button wears its released picture, so a new disabled one does not show on it.
    if (!IsOn() || !_isLit) Refresh();
}

void SimpleButton::SetSprites(const Asset<Sprite>& spriteDown, const Asset<Sprite>& spriteUp) {
    if (!spriteDown || !spriteUp) return;
    SetMouseDownSprite(spriteDown);
    SetMouseUpSprite(spriteUp);
}

void SimpleButton::OnPointerUp(const PointerEvent& event) {
    if (event.willClick) OnMouseUpAsButton();
    OnMouseUp();
}

void SimpleButton::ShowPressed() {
    if (Block || !mouseDownSprite || !spriteRenderer) return;
    _pressedSince = Time::Now();
    Show(mouseDownSprite);
    SignalHub::Global().Dispatch<Project::Audio::ButtonSoundDownSignal>();
}

void SimpleButton::ShowReleased() {
    if (Block) return;
    // Taking the start also clears it, so a release without a press adds no time.
    if (auto since = std::exchange(_pressedSince, {})) buttonPressedDuration += float(Time::Now() - *since);
    if (!mouseUpSprite || !spriteRenderer || !boxCollider2D) return;
    Refresh();
    if (!IsOn()) return;
    // Reading the time sets it back to zero. At the default threshold of 0.4 a press of 0.5
    // seconds sounds on release, one of 0.3 does not.
    if (std::exchange(buttonPressedDuration, 0.0f) > buttonUpSoundThreshold)
        SignalHub::Global().Dispatch<Project::Audio::ButtonSoundUpSignal>();
}

}
