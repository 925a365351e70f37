// A picture of the HUD that can be pressed, and looks so as long as it can.
#pragma once

#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/Collider.h"
#include "runtime/input/LateTaps.h"
#include "runtime/input/PointerEvent.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class SimpleButton : public Component, public PressHandler, public EveryTapHandler {
public:
    // While it is set, nothing below changes how it looks, or whether it can be pressed.
    bool Block = false;

    void EnableButton();
    void DisableButton();
    void EnableCollider() { SetLocked(false); } // these two are for what holds the whole machine
    void DisableCollider() { SetLocked(true); }
    void KeepOn(bool keep); // whatever disables or locks it; it then hears every tap
    bool IsOn() const { return _isKeptOn || !(_isDisabled || _isLocked); }
    bool HearsEveryTap() const override { return _isKeptOn; }

    // A missing picture changes none. The first two also show the press or the release, with its sound.
    void SetMouseDown(const Asset<Sprite>& sprite);
    void SetMouseUp(const Asset<Sprite>& sprite);
    void SetMouseDownSprite(const Asset<Sprite>& sprite);
    void SetMouseUpSprite(const Asset<Sprite>& sprite);
    void SetDisabledSprite(const Asset<Sprite>& sprite);
    void SetSprites(const Asset<Sprite>& spriteDown, const Asset<Sprite>& spriteUp);

    void OnPointerDown(const PointerEvent&) final { _isLit = true, OnMouseDown(); }
    void OnPointerUp(const PointerEvent& event) final;

protected:
    void OnEnable() override; // classes that override these two call them
    void LateUpdate() override;

    // A click comes before its release.
    virtual void OnMouseDown() { ShowPressed(); }
    virtual void OnMouseUpAsButton() {}
    virtual void OnMouseUp() { ShowReleased(); }

private:
    void SetLocked(bool isLocked);
    void Refresh();
    void ShowPressed();
    void ShowReleased();
    void Show(const Asset<Sprite>& sprite);

    Asset<Sprite> mouseUpSprite, mouseDownSprite, disabledSprite;
    float buttonUpSoundThreshold = 0.4f; // seconds; a shorter press is released without a sound
    Ref<SpriteRenderer> spriteRenderer;
    Ref<Collider> boxCollider2D;
    bool _isDisabled = false, _isLocked = false, _isKeptOn = false;
    bool _isLit = true; // once it is on and a press would reach it, until it is off
    float buttonPressedDuration = 0;
    std::optional<double> _pressedSince;
};

}
