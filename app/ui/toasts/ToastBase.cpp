/*
 * Slides a toast in and out; Show and Hide share one tween and one timer, and each stops what the
 * other has begun before it starts its own.
 */
#include "app/ui/toasts/ToastBase.h"

namespace App {

EXPOSE(ToastBase, Component, _destroyAfterHide, _hasDimmer, _hideOnClick, _autoHide, _visibleDuration, _showDuration,
       _hideDuration)

void ToastBase::Show(std::function<void()> onComplete) {
    _isShown = true;
    Object().SetActive(true);
    _slide.Stop();
    _slide = Tween::MoveAnchored(Object(), {}, _showDuration).SetEase(Ease::OutBack).OnComplete(std::move(onComplete));
    _stay.Stop();
    if (_autoHide) _stay = After(*this, _visibleDuration, [this] { Hide(); });
}

void ToastBase::Hide(std::function<void()> onComplete) {
    // Hiding a toast that is not shown, or is already leaving, ends here, without a call to its
    // onComplete.
    if (!std::exchange(_isShown, false)) return;
    _stay.Stop();
    _slide.Stop();
    _slide = Tween::MoveAnchored(Object(), _hiddenPosition, _hideDuration).OnComplete([this, onComplete] {
        _destroyAfterHide ? Object().Destroy() : Object().SetActive(false);
        OnHide.Execute();
        if (onComplete) onComplete();
    });
}

void ToastBase::OnPointerClick(const PointerEvent&) {
    OnClick.Execute();
    if (_hideOnClick) Hide();
}

}
