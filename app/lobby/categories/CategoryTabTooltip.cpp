/*
 * Grows and shrinks a tooltip, and hides it again after a while.
 */
#include "app/lobby/categories/CategoryTabTooltip.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(CategoryTabTooltip, Component, _text)

namespace {

constexpr float ScaleSeconds = 0.25f, ShownSeconds = 5;

}

void CategoryTabTooltip::Show() {
    if (std::exchange(_isVisible, true)) return;
    Object().SetActive(true);
    ScaleTo(1);
    // Has to follow ScaleTo, which stops the timer.
    _autoHide = After(*this, ShownSeconds, [this] { Hide(); });
}

void CategoryTabTooltip::Hide() {
    if (std::exchange(_isVisible, false)) ScaleTo(0).OnComplete([this] { Object().SetActive(false); });
}

TweenHandle CategoryTabTooltip::ScaleTo(float scale) {
    _autoHide.Stop();
    // Ends a shrinking still under way, so that a tooltip shown again isn't pulled both ways.
    Tween::StopAll(Object());
    return Tween::Scale(Object(), scale, ScaleSeconds);
}

}
