/*
 * Turns Show and Hide into animator triggers. IsVisible changes at once, while IsAnimating stays
 * set until the animation calls OnShow or OnHide, and until then both orders are ignored.
 */
#include "app/ui/widgets/AnimatedView.h"

#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(AnimatedView, Component, _animator, _hideButton, _defaultVisible, Show, Hide, Toggle, HideWithDelay, OnShow,
       OnHide)
OPTIONAL_REFERENCES(AnimatedView, _hideButton)
ANIMATION_NEEDS(AnimatedView, "_animator", Call("OnShow"), Call("OnHide"))

void AnimatedView::Start() {
    if (_hideButton) _hideButton->onClick.Add(*this, [this] { Hide(); });
    if (_defaultVisible) IsVisible.Set(true);
}

void AnimatedView::Show() {
    // Stops the delay even if the view is already visible, so showing it again cancels a pending
    // hide.
    _delayedHide.Stop();
    if (IsVisible.Value() || IsAnimating.Value()) return;
    IsVisible.Set(true);
    IsAnimating.Set(true);
    Object().SetActive(true);
    _animator->SetTrigger(ShowTrigger());
}

void AnimatedView::Hide() {
    if (!IsVisible.Value() || IsAnimating.Value()) return;
    _delayedHide.Stop();
    IsVisible.Set(false);
    IsAnimating.Set(true);
    _animator->SetTrigger(HideTrigger());
}

void AnimatedView::HideWithDelay(float seconds) {
    _delayedHide.Stop();
    _delayedHide = After(*this, seconds, [this] { Hide(); });
}

void AnimatedView::OnShow() {
    IsAnimating.Set(false);
    OnShown.Execute();
}

void AnimatedView::OnHide() {
    if (!_defaultVisible) Object().SetActive(false);
    IsAnimating.Set(false);
    OnHidden.Execute();
}

// The animator goes back to its start by itself.
void AnimatedView::OnDisable() {
    _delayedHide.Stop();
    if (!_defaultVisible) Object().SetActive(false);
    // An animation that was cut off may never call OnShow or OnHide; with the flag left set, Show
    // and Hide would return early from then on.
    IsAnimating.Set(false);
    IsVisible.Set(_defaultVisible);
}

}
