/*
 * Fades a symbol by tweening the colour of its renderer. The colour a symbol had is kept by symbol
 * when it is hidden or faded out; a fade in ends on that colour, and a reset puts it back and
 * forgets it. Running tweens are held in one list so that they can be stopped together.
 */
#include "engine/wins/SymbolFadeAnimation.h"

#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SymbolFadeAnimation, Component, duration)

namespace {

Drawable* RendererOf(SceneObject& symbol) {
    auto* helper = symbol.Get<SymbolHelper>();
    return helper ? helper->SymbolRenderer() : nullptr;
}

}

void SymbolFadeAnimation::PrepareFadeInAnimation(SceneObject& symbol) {
    auto* renderer = RendererOf(symbol);
    if (!renderer) return;
    originalColorsDict[&symbol] = renderer->GetColor();
    renderer->SetAlpha(0);
}

void SymbolFadeAnimation::StartFadeInAnimation(SceneObject& symbol, std::function<void()> whenFinished) {
    auto* renderer = RendererOf(symbol);
    if (!renderer) return;
    // A symbol that was not prepared has no colour on record, so it goes to its present one at
    // full alpha.
    auto original = originalColorsDict.find(&symbol);
    Fade(*renderer, original == originalColorsDict.end() ? renderer->GetColor().WithAlpha(1) : original->second,
         std::move(whenFinished));
}

void SymbolFadeAnimation::StartFadeOutAnimation(SceneObject& symbol, std::function<void()> whenFinished) {
    auto* renderer = RendererOf(symbol);
    if (!renderer) return;
    originalColorsDict[&symbol] = renderer->GetColor();
    Fade(*renderer, renderer->GetColor().WithAlpha(0), std::move(whenFinished));
}

void SymbolFadeAnimation::Fade(Drawable& renderer, Color color, std::function<void()> whenFinished) {
    // Ended tweens are dropped here, so the list does not grow with each fade.
    std::erase_if(tweeners, [](auto& tween) { return !tween.IsRunning(); });
    tweeners.push_back(Tween::Tint(renderer, color, float(duration) / 1000).OnComplete(std::move(whenFinished)));
}

void SymbolFadeAnimation::ResetAnimation(SceneObject& symbol) {
    // Taking the entry out makes a second reset do nothing.
    auto original = originalColorsDict.extract(&symbol);
    if (original.empty()) return;
    if (auto* renderer = RendererOf(symbol)) renderer->SetColor(original.mapped());
}

void SymbolFadeAnimation::StopFadeAnimation() {
    for (auto& tween : std::exchange(tweeners, {}))
        tween.Stop();
}

}
