// A value that is read, or dragged, along a line: sliders, progress bars, scroll bars.
#pragma once

#include "runtime/templates/Event.h"
#include "runtime/ui/Control.h"

namespace Runtime {

NAMED_ENUM(SliderDirection, Right, Left, Up, Down)

// With `interactable` off it is a progress bar.
class Slider : public Control, public DragHandler, public Fillable {
public:
    Event<float> onValueChanged;

    float Value() const { return _value; }
    void SetValue(float value);
    void SetRange(float least, float most);
    float FillAmount() const override; // the value's part of the range, for tweens
    void SetFillAmount(float part) override;

    void OnPointerDown(const PointerEvent& event) override;
    bool CanDrag() const override { return IsUsable(); }
    bool TakesDrag(Vec2 direction) const override;
    void OnDrag(const PointerEvent& event) override { Follow(event); }

protected:
    void OnEnable() override;

private:
    bool IsUpright() const { return _direction == SliderDirection::Up || _direction == SliderDirection::Down; }
    bool IsBackwards() const { return _direction == SliderDirection::Left || _direction == SliderDirection::Down; }
    void Follow(const PointerEvent& event);
    void ShowValue();

    float _value = 0, _least = 0, _most = 1;
    bool _whole = false; // whole numbers only
    SliderDirection _direction = SliderDirection::Right;
    Ref<SceneObject> _fill, _handle; // both lie in the area that the value goes across
};

// Which part of something is seen. It lies along its longer side, unless told otherwise.
class ScrollBar : public Control, public DragHandler {
public:
    Event<float> onValueChanged;

    float Value() const { return _value; } // 0: left or bottom
    void SetValue(float value);
    void Show(float value, float part); // nobody hears of it
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    bool CanDrag() const override { return IsUsable(); }

protected:
    void OnEnable() override;

private:
    bool IsUpright() const { return Object().Size().y > Object().Size().x; }
    float Along(const PointerEvent& event) const; // 0 to 1

    float _value = 1, _part = 0.3f;
    bool _hides = true; // when everything is seen
    Ref<SceneObject> _handle;
    float _grabbed = 0; // where on the handle, as a part of the bar
};

}
