// A picture of the HUD that can be pressed. It can as long as its collider is on.
#pragma once

#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/Collider.h"
#include "runtime/input/PointerEvent.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class SimpleButton : public Component, public PressHandler {
public:
    // While it is set, nothing below does anything.
    bool Block = false;

    void EnableButton();
    void DisableButton();
    void EnableCollider(); // these two leave the picture as it is, and what is disabled stays so
    void DisableCollider();

    // A missing picture changes none. The first two also show the press or the release, with its sound.
    void SetMouseDown(const Asset<Sprite>& sprite);
    void SetMouseUp(const Asset<Sprite>& sprite);
    void SetMouseDownSprite(const Asset<Sprite>& sprite);
    void SetMouseUpSprite(const Asset<Sprite>& sprite);
    void SetDisabledSprite(const Asset<Sprite>& sprite);
    void SetSprites(const Asset<Sprite>& spriteDown, const Asset<Sprite>& spriteUp);

    void OnPointerDown(const PointerEvent&) final { OnMouseDown(); }
    void OnPointerUp(const PointerEvent& event) final;

protected:
    void OnEnable() override; // classes that override it call it

    // A click comes before its release.
    virtual void OnMouseDown() { ShowPressed(); }
    virtual void OnMouseUpAsButton() {}
    virtual void OnMouseUp() { ShowReleased(); }

private:
    void ShowPressed();
    void ShowReleased();
    void Show(const Asset<Sprite>& sprite);

    Asset<Sprite> mouseUpSprite, mouseDownSprite, disabledSprite;
    float buttonUpSoundThreshold = 0.4f; // seconds; a shorter press is released without a sound
    Ref<SpriteRenderer> spriteRenderer;
    Ref<Collider> boxCollider2D;
    bool _isDisabled = false;
    float buttonPressedDuration = 0;
    std::optional<double> _pressedSince;
};

}
