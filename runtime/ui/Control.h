// What players press on a canvas: it shows its state and answers the finger at once.
#pragma once

#include "runtime/core/Tween.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/ui/Image.h"

namespace Runtime {

class Control : public Component, public PressHandler, public HoverHandler {
public:
    // Its own flag, and what the groups around it say. A control that is only disabled looks as always and does
    // nothing.
    bool IsInteractable() const;
    void SetInteractable(bool on);
    void SetSprites(std::shared_ptr<Sprite> pressed, std::shared_ptr<Sprite> disabled);
    void Refresh(); // a group around it has changed

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;

protected:
    bool IsUsable() const { return IsActiveAndEnabled() && IsInteractable(); }
    bool IsPressed() const { return _isDown && _isInside; }
    void PlaySound(const std::shared_ptr<SoundClip>& clip) const;
    Image* Picture(); // that shows the states, if there is one
    virtual void ShowState();

    void OnEnable() override; // classes that override these two call them
    void OnDisable() override;

    bool _interactable = true;
    Ref<Image> _picture; // none: the one on its own object
    std::shared_ptr<Sprite> _pressed, _disabled;
    float _pressedScale = 1;
    std::shared_ptr<SoundClip> _sound;

private:
    void ShowScale();

    bool _isDown = false, _isInside = false, _isShrunk = false;
    Vec3 _fullScale;
    TweenHandle _scaling;
};

}
