// Fades and switches off everything below an object at once.
#pragma once

#include "runtime/core/Tween.h"
#include "runtime/draw/DrawScope.h"

namespace Runtime {

class CanvasGroup : public DrawScope, public Tinted {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha) { _alpha = alpha; }
    Color GetColor() const override { return Color::White().WithAlpha(_alpha); }
    void SetColor(Color color) override { _alpha = color.a; }

    // Inherited, unless a group below ignores its parents.
    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool on);
    static bool LetsInteract(const SceneObject& object);  // what all groups around it say
    bool BlocksTouches() const { return _blocksTouches; } // off: pointers go through
    void SetBlocksTouches(bool on) { _blocksTouches = on; }
    bool IgnoresParents() const { return _ignoreParents; }

protected:
    Color ScopeTint() const override { return GetColor(); }
    bool LeavesTintsAbove() const override { return _ignoreParents; }
    void OnEnable() override;
    void OnDisable() override;

    float _alpha = 1;
    bool _interactable = true, _blocksTouches = true, _ignoreParents = false;

private:
    void RefreshControls();
};

}
