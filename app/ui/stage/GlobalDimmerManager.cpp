/*
 * Fetches the dimmer's template and creates the view when it arrives, so View is not there right
 * after Initialize, nor after a failed load. Both animations share one fade.
 */
#include "app/ui/stage/GlobalDimmerManager.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, GlobalDimmerManager)
EXPOSE(GlobalDimmerView, Component, Canvas, Dimmer)

void GlobalDimmerView::AnimateDimmerIn(float seconds, std::function<void()> onComplete) {
    Fade(0, 1, seconds, std::move(onComplete));
}

void GlobalDimmerView::AnimateDimmerOut(float seconds, std::function<void()> onComplete) {
    // The canvas goes off before onComplete is called, so that onComplete can begin a new fade.
    Fade(1, 0, seconds, [this, onComplete = std::move(onComplete)] {
        Canvas->Object().SetActive(false);
        if (onComplete) onComplete();
    });
}

void GlobalDimmerView::Fade(float from, float to, float seconds, std::function<void()> onComplete) {
    // A fade out left running would switch the canvas off in the middle of the new fade.
    _fade.Stop();
    Canvas->Object().SetActive(true);
    Dimmer->SetAlpha(from);
    _fade = Tween::Fade(*Dimmer, to, seconds).OnComplete(std::move(onComplete));
}

void GlobalDimmerManager::Initialize() {
    _addressablesManager->GetViewAsset("DimmerCanvas")
        .Then(
            *this, [this](const Asset<Template>& original) { View.Create(*this, *original); },
            [](const AsyncError& error) {
                Log::Error("GlobalDimmerManager: Couldn't load addressable view {}", error.what());
            });
}

}
