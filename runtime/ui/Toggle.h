// Switches, check boxes and tabs: each tap changes them between on and off.
#pragma once

#include "runtime/templates/Event.h"
#include "runtime/ui/Control.h"

#include <vector>

namespace Runtime {

class ToggleGroup;

class Toggle : public Control {
public:
    Toggle() { _pressedScale = 0.96f; }

    Event<bool> onValueChanged;

    bool IsOn() const { return _on; }
    void SetOn(bool on);        // its group may refuse to be left without one
    void SetOnQuietly(bool on); // nobody hears of it
    void SetGroup(ToggleGroup* group);

    void OnPointerClick(const PointerEvent&) override;

protected:
    void ShowState() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    friend class ToggleGroup;
    void Change(bool on, bool quietly);
    void ShowValue(bool atOnce);

    bool _on = false;
    Ref<ToggleGroup> _group;
    std::shared_ptr<Sprite> _onSprite;    // of its picture while it is on
    Ref<SceneObject> _shownOn, _shownOff; // objects that are there in one of the states
    Ref<SceneObject> _knob;               // stands where off is; on lies opposite
    std::shared_ptr<SoundClip> _offSound; // `sound` is for on
    Vec2 _knobOff;
    bool _hasKnobPlace = false;
};

// At most one of its toggles is on.
class ToggleGroup : public Component {
public:
    Toggle* Selected() const; // none when all are off
    void SetAllOff();
    bool MayBeOff() const { return _mayBeOff; }

private:
    friend class Toggle;
    void Add(Toggle& toggle);
    void Remove(Toggle& toggle);
    bool HasOther(const Toggle& toggle) const; // that is on
    void TurnedOn(Toggle& toggle, bool quietly);

    bool _mayBeOff = false; // whether a tap turns the selected one off
    std::vector<Ref<Toggle>> _toggles;
};

}
