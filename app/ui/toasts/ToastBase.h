// A short notice that slides in from where its template puts it to its anchor, and back. Start from "widgets/Toast".
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Tween.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/streams/Command.h"

namespace App {

class ToastBase : public Component, public PressHandler {
public:
    virtual void Show(std::function<void()> onComplete = nullptr);
    virtual void Hide(std::function<void()> onComplete = nullptr);
    void OnPointerClick(const PointerEvent&) override;
    bool HasDimmer() const { return _hasDimmer; }

    Command<> OnClick, OnHide; // OnHide: it has gone

protected:
    void Awake() override { _hiddenPosition = Object().AnchoredPosition(); } // overrides call it

private:
    bool _destroyAfterHide = true, _hasDimmer = false, _hideOnClick = true, _autoHide = true;
    float _visibleDuration = 3, _showDuration = 0.2f, _hideDuration = 0.2f;

    Vec2 _hiddenPosition;
    bool _isShown = false;
    TweenHandle _slide;
    TimerHandle _stay;
};

}
