/*
 * Turns pointer events into the look of a pressed, disabled or idle control. The handlers keep two
 * flags, finger down and finger inside, and the control counts as pressed while both are set.
 * Refresh carries the outcome on to the picture's override sprite and to the object's scale.
 * Disabling clears the flags and restores the full scale.
 */
#include "runtime/ui/Control.h"

#include "runtime/sound/SoundSource.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/CanvasGroup.h"

namespace Runtime {

namespace {

constexpr float GrowTime = 0.22f;
constexpr std::string_view SoundGroup = "EffectsVolume";

// One for all, so that a click that closes its own popup is heard to its end.
SoundSource& Speaker() {
    static Ref<SoundSource> speaker;
    if (!speaker) {
        SceneObject& object = SceneObject::Create("ControlSounds");
        Scene::KeepAlive(object);
        speaker = &object.Add<SoundSource>();
        speaker->SetGroup(SoundGroup);
    }
    return *speaker;
}

}

bool Control::IsInteractable() const {
    return _interactable && CanvasGroup::LetsInteract(Object());
}

void Control::SetInteractable(bool on) {
    if (_interactable == on) return;
    _interactable = on;
    Refresh();
}

void Control::SetSprites(std::shared_ptr<Sprite> pressed, std::shared_ptr<Sprite> disabled) {
    _pressed = std::move(pressed);
    _disabled = std::move(disabled);
    Refresh();
}

void Control::Refresh() {
    if (!IsActiveAndEnabled()) return;
    // Has to come before the two calls below, which read the flag. A control that is switched off
    // while held thus drops the press.
    if (!IsInteractable()) _isDown = false;
    ShowState();
    ShowScale();
}

void Control::OnPointerDown(const PointerEvent&) {
    if (!IsUsable()) return;
    _isDown = _isInside = true;
    Refresh();
}

void Control::OnPointerUp(const PointerEvent&) {
    if (!_isDown) return;
    _isDown = false;
    Refresh();
}

void Control::OnPointerEnter(const PointerEvent&) {
    if (_isInside) return;
    _isInside = true;
    // The press outlives an exit, so a finger that slides off and back makes it look pressed
    // again.
    if (_isDown) Refresh();
}

void Control::OnPointerExit(const PointerEvent&) {
    _isInside = false;
    if (_isDown) Refresh();
}

void Control::PlaySound(const std::shared_ptr<SoundClip>& clip) const {
    if (clip) Speaker().PlayOneShot(clip);
}

Image* Control::Picture() {
    if (!_picture) _picture = Get<Image>();
    return _picture.Get();
}

void Control::ShowState() {
    // Disabled wins over pressed. A state without a sprite sets no override, and the image's own
    // shows.
    if (Image* picture = Picture())
        picture->SetOverride(!IsInteractable() ? _disabled : IsPressed() ? _pressed : nullptr);
}

void Control::ShowScale() {
    if (_pressedScale == 1 || IsPressed() == _isShrunk) return;
    // Not taken while the control still grows: halfway from 0.9 to 1 it would keep some scale in
    // between as the full one, and quick taps would change the size for good.
    if (!_scaling.IsRunning() && IsPressed()) _fullScale = Object().LocalScale();
    _isShrunk = IsPressed();
    _scaling.Stop();
    if (_isShrunk)
        Object().SetLocalScale(_fullScale * _pressedScale); // at once: the finger has to feel it
    else
        _scaling = Tween::Scale(Object(), _fullScale, GrowTime).SetEase(Ease::OutBack).SetRealTime();
}

void Control::OnEnable() {
    Refresh();
}

void Control::OnDisable() {
    _isDown = _isInside = false;
    // A stopped tween leaves the object partly grown, so the full scale is set by hand.
    if (_isShrunk || _scaling.IsRunning()) {
        _scaling.Stop();
        Object().SetLocalScale(_fullScale);
        _isShrunk = false;
    }
}

EXPOSE(Control, Component, _interactable, _picture, _pressed, _disabled, _pressedScale, _sound, SetInteractable)
OPTIONAL_REFERENCES(Control, _picture)

}
