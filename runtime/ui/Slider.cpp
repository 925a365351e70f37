/*
 * Turns touches into values and values into the anchors of a handle or a fill. In both controls a
 * touch becomes a part of the length, SetValue keeps it in range, shows it and invokes
 * onValueChanged if it differs. ScrollBar::Show changes the bar without the event, which lets a
 * view move its bar while it listens to it.
 */
#include "runtime/ui/Slider.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace Runtime {

namespace {

constexpr float LeastHandle = 0.08f; // of the bar

// Lets an element go across a part of its parent, and keeps how it lies on the other axis.
void Stretch(SceneObject& object, bool upright, float from, float to) {
    RectLayout rect = object.Rect();
    (upright ? rect.anchorMin.y : rect.anchorMin.x) = from;
    (upright ? rect.anchorMax.y : rect.anchorMax.x) = to;
    object.SetRect(rect);
}

}

void Slider::SetValue(float value) {
    // The inner max keeps the limits in order, as std::clamp requires, even if the range is
    // reversed.
    value = std::clamp(value, _least, std::max(_least, _most));
    if (_whole) value = std::round(value);
    if (value == _value) return;
    // Stored before the event, so a listener that sets the same value again ends at the check
    // above.
    _value = value;
    ShowValue();
    onValueChanged.Invoke(value);
}

void Slider::SetRange(float least, float most) {
    _least = least;
    _most = most;
    SetValue(_value);
    // The value may stay while its part changes: 5 is half of 0 to 10 but a quarter of 0 to 20.
    ShowValue();
}

float Slider::FillAmount() const {
    return _most > _least ? Clamp01((_value - _least) / (_most - _least)) : 0;
}

void Slider::SetFillAmount(float part) {
    SetValue(Lerp(_least, _most, Clamp01(part)));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    if (IsUsable()) Follow(event);
}

bool Slider::TakesDrag(Vec2 direction) const {
    // An even diagonal counts as sideways.
    return (std::abs(direction.y) > std::abs(direction.x)) == IsUpright();
}

void Slider::Follow(const PointerEvent& event) {
    if (!IsUsable()) return;
    // Measured in the area that the handle or the fill lies in, which may be smaller than the
    // slider.
    const SceneObject* track = _handle ? _handle->Parent() : _fill ? _fill->Parent() : &Object();
    const Box area = track->LocalRect();
    const Vec2 place = track->ToLocal().Apply(event.world) - area.min;
    float part = IsUpright() ? place.y / area.Height() : place.x / area.Width();
    // A touch at 50 of 200 is 0.25, or 0.75 when the direction is Left.
    if (IsBackwards()) part = 1 - part;
    SetFillAmount(part);
}

void Slider::ShowValue() {
    const float part = FillAmount();
    // A part of 0.25 goes from 0 to 0.25, or backwards from 0.75 to 1. The handle stands at the
    // end that moves.
    const float from = IsBackwards() ? 1 - part : 0, to = IsBackwards() ? 1 : part;
    if (_fill) {
        if (auto* image = _fill->Get<Image>(); image && image->FillsPartly())
            image->SetFillAmount(part);
        else
            Stretch(*_fill, IsUpright(), from, to);
    }
    const float end = IsBackwards() ? from : to;
    if (_handle) Stretch(*_handle, IsUpright(), end, end);
}

void Slider::OnEnable() {
    Control::OnEnable();
    ShowValue();
}

void ScrollBar::SetValue(float value) {
    value = Clamp01(value);
    if (value == _value) return;
    Show(value, _part);
    onValueChanged.Invoke(value);
}

void ScrollBar::Show(float value, float part) {
    _value = Clamp01(value);
    // A handle for very long content stays large enough to grab.
    _part = std::clamp(part, LeastHandle, 1.0f);
    if (!_handle) return;
    // The handle's start has only the rest of the bar to go: with a part of 0.3, the value 1 puts
    // it from 0.7 to 1.
    const float start = _value * (1 - _part);
    Stretch(*_handle, IsUpright(), start, start + _part);
    _handle->SetActive(!_hides || _part < 1);
}

float ScrollBar::Along(const PointerEvent& event) const {
    const Box area = Object().LocalRect();
    const Vec2 place = Object().ToLocal().Apply(event.world) - area.min;
    return IsUpright() ? place.y / area.Height() : place.x / area.Width();
}

void ScrollBar::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    if (!IsUsable()) return;
    const float place = Along(event), start = _value * (1 - _part);
    const bool isOnHandle = place >= start && place <= start + _part;
    // On the handle the distance to its start is kept, so it does not jump. Beside it, its middle
    // comes to the finger.
    _grabbed = isOnHandle ? place - start : _part / 2;
    if (!isOnHandle) OnDrag(event);
}

void ScrollBar::OnDrag(const PointerEvent& event) {
    // The reverse of Show: at 0.85, grabbed at 0.15 with a part of 0.3, the value is 1. A handle
    // that fills the bar has no way to go, and would divide by zero.
    if (IsUsable() && _part < 1) SetValue((Along(event) - _grabbed) / (1 - _part));
}

void ScrollBar::OnEnable() {
    Control::OnEnable();
    Show(_value, _part);
}

EXPOSE(Slider, Control, _value, _least, _most, _whole, _direction, _fill, _handle, onValueChanged, SetValue)
OPTIONAL_REFERENCES(Slider, _handle)
EXPOSE(ScrollBar, Control, _value, _part, _hides, _handle, onValueChanged, SetValue)

}
