/*
 * Fades the canvas group and scales the content by tweens. Each call stops the tweens already
 * running on its target, so two never compete for one value, and then goes through Play.
 */
#include "app/lobby/tiles/FadingItem.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(FadingItem, Component, _canvasGroup, _contentObject)
EXPOSE(ComingSoonItem, FadingItem)

namespace {

void Play(TweenHandle tween, std::function<void()> onComplete) {
    // Attached before Complete is called, so that a tween without duration reports its end too.
    tween.OnComplete(std::move(onComplete));
    if (tween.Duration() <= 0) tween.Complete();
}

}

void FadingItem::Fade(float alpha, float duration, std::function<void()> onComplete) {
    Tween::StopAll(*_canvasGroup);
    Play(Tween::Fade(*_canvasGroup, alpha, duration), std::move(onComplete));
}

void FadingItem::Scale(float scale, float duration, std::function<void()> onComplete) {
    Tween::StopAll(*_contentObject);
    Play(Tween::Scale(*_contentObject, scale, duration), std::move(onComplete));
}

}
