/*
 * Keeps an on/off value, shows it by a sprite, two objects and a sliding knob, and lets a group
 * hold its toggles to one that is on. Clicks, setters and the group all go through Change, which
 * sets the value, then the look, then tells the group and last the listeners. The others are thus
 * switched off, and heard, before the toggle that was turned on.
 */
#include "runtime/ui/Toggle.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace Runtime {

namespace {
constexpr float KnobTime = 0.16f;
}

void Toggle::SetOn(bool on) {
    Change(on, false);
}
void Toggle::SetOnQuietly(bool on) {
    Change(on, true);
}

void Toggle::Change(bool on, bool quietly) {
    if (on == _on) return;
    // The last one on may refuse to go off. When another is turned on, its `_on` is already true,
    // so HasOther finds it and the old one gives way.
    if (!on && _group && !_group->MayBeOff() && !_group->HasOther(*this)) return;
    _on = on;
    ShowValue(!IsActiveAndEnabled());
    if (on && _group) _group->TurnedOn(*this, quietly);
    if (!quietly) onValueChanged.Invoke(on);
}

void Toggle::SetGroup(ToggleGroup* group) {
    if (_group) _group->Remove(*this);
    _group = group;
    if (_group) _group->Add(*this);
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (!IsUsable()) return;
    // The group may refuse the change, and then no sound is played.
    const bool before = _on;
    SetOn(!_on);
    if (_on != before) PlaySound(!_on && _offSound ? _offSound : _sound);
}

void Toggle::ShowState() {
    Control::ShowState();
    Image* picture = Picture();
    if (picture && _on && _onSprite && IsInteractable() && !(IsPressed() && _pressed)) picture->SetOverride(_onSprite);
}

void Toggle::ShowValue(bool atOnce) {
    ShowState();
    if (_shownOn) _shownOn->SetActive(_on);
    if (_shownOff) _shownOff->SetActive(!_on);
    if (!_knob) return;
    // The knob's first place is kept as that of off, since later moves change it: off at x = -20
    // puts on at x = 20.
    if (!_hasKnobPlace) {
        _hasKnobPlace = true;
        _knobOff = _knob->AnchoredPosition();
    }
    const Vec2 place{_on ? -_knobOff.x : _knobOff.x, _knobOff.y};
    Tween::StopAll(*_knob);
    if (atOnce)
        _knob->SetAnchoredPosition(place);
    else
        Tween::MoveAnchored(*_knob, place, KnobTime).SetEase(Ease::OutBack).SetRealTime();
}

void Toggle::OnEnable() {
    Control::OnEnable();
    if (_group) _group->Add(*this);
    ShowValue(true);
}

void Toggle::OnDestroy() {
    if (_group) _group->Remove(*this);
}

Toggle* ToggleGroup::Selected() const {
    for (auto& toggle : _toggles)
        if (toggle && toggle->IsOn()) return toggle.Get();
    return nullptr;
}

bool ToggleGroup::HasOther(const Toggle& toggle) const {
    return std::any_of(_toggles.begin(), _toggles.end(),
                       [&](auto& other) { return other && other != &toggle && other->IsOn(); });
}

void ToggleGroup::SetAllOff() {
    // Lifted for a moment, or the last one would refuse.
    const bool mayBeOff = std::exchange(_mayBeOff, true);
    for (auto toggles = _toggles; auto& toggle : toggles)
        if (toggle) toggle->SetOn(false);
    _mayBeOff = mayBeOff;
}

void ToggleGroup::Add(Toggle& toggle) {
    if (std::find(_toggles.begin(), _toggles.end(), &toggle) != _toggles.end()) return;
    _toggles.emplace_back(&toggle);
    if (toggle.IsOn()) TurnedOn(toggle, true);
}

void ToggleGroup::Remove(Toggle& toggle) {
    std::erase_if(_toggles, [&](auto& old) { return old == &toggle; });
}

void ToggleGroup::TurnedOn(Toggle& on, bool quietly) {
    // Goes through a copy, since listeners may add or remove toggles meanwhile.
    for (auto toggles = _toggles; auto& toggle : toggles)
        if (toggle && toggle != &on && toggle->IsOn()) toggle->Change(false, quietly);
}

EXPOSE(Toggle, Control, _on, _group, _onSprite, _shownOn, _shownOff, _knob, _offSound, onValueChanged, SetOn)
OPTIONAL_REFERENCES(Toggle, _group, _knob, _shownOff, _shownOn)
EXPOSE(ToggleGroup, Component, _mayBeOff, SetAllOff)

}
