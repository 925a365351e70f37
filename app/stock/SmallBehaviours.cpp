// Components that only templates use: each does one small thing to its own object.
#include "app/Runtime.h"
#include "runtime/draw/Window.h"

namespace App {

// Lets a template act whenever its object appears.
class OnEnabledEvent : public Component {
    void OnEnable() override { Event.Invoke(); }

    Runtime::Event<> Event;
};
EXPOSE(OnEnabledEvent, Component, Event)

class OnDisabledEvent : public Component {
    void OnDisable() override { Event.Invoke(); }

    Runtime::Event<> Event;
};
EXPOSE(OnDisabledEvent, Component, Event)

// Grows with the items of a list.
class DynamicVerticalResizer : public Component {
    void Update() override {
        if (std::exchange(_objectsCount, _listParent->ChildCount()) == _listParent->ChildCount()) return;
        float height = _padding;
        for (int i = _numberOfListItemsToIgnore; i < _objectsCount; ++i)
            height += _spacing + _listParent->Child(i).Size().y;
        Resize(height);
    }
    void Resize(float addHeight) {
        const float height = _baseHeight + addHeight;
        _objectToResize->SetSize(
            {_objectToResize->Size().x, height < _minHeight ? _minHeight : std::min(height, _maxHeight)});
    }

    Ref<SceneObject> _objectToResize, _listParent;
    int _numberOfListItemsToIgnore = 0;
    float _spacing = 0, _padding = 0, _baseHeight = 0, _minHeight = 0, _maxHeight = 0;
    int _objectsCount = 0;
};
EXPOSE(DynamicVerticalResizer, Component, _objectToResize, _listParent, _numberOfListItemsToIgnore, _spacing, _padding,
       _baseHeight, _minHeight, _maxHeight, Resize)

class RotateDownloadIcon : public Component {
    void Update() override { Object().SetLocalRotation(Object().LocalRotation().z + RotationSpeed * Time::Delta()); }

    float RotationSpeed = 100; // degrees a second
};
EXPOSE(RotateDownloadIcon, Component, RotationSpeed)

// The frame rate, which players are not to see: it removes its object.
class FPSTextDisplay : public Component {
    static constexpr double Period = 0.5;

    void Start() override { Object().Destroy(); }
    void Update() override {
        if (Time::Now() < _calcTime || Time::RealDelta() <= 0) return;
        _calcTime = Time::Now() + Period;
        _fpsDisplay->SetText(std::to_string(std::lrint(1 / Time::RealDelta())));
    }

    Ref<Text> _fpsDisplay;
    double _calcTime = 0;
};
EXPOSE(FPSTextDisplay, Component, _fpsDisplay)

// Notes a place for phones with a notch. SafeArea is what moves things there.
class IphoneXSeriesPositionSetter : public Component {
    Vec3 _position;
};
EXPOSE(IphoneXSeriesPositionSetter, Component, _position)

}
