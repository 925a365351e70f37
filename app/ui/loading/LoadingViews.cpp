/*
 * Animates the loading displays: a timer changes the dots of the bar's text, and a frame counter
 * turns the circle. The crown asks the manager to remove it instead of hiding itself, so the
 * manager's count stays right.
 */
#include "app/ui/loading/LoadingViews.h"

#include "app/ui/loading/ILoadingManager.h"

namespace App {

namespace {

constexpr double DotTime = 0.1;
constexpr std::size_t MostDots = 3;

}

EXPOSE(LoadingBar, Component, _loadingText, _progressBar, _animateLoadingText, _loadingTextSuffix)
EXPOSE(LoadingView, Component, _loadingBar)
EXPOSE(SlotLoadingWithBgView, LoadingView, _bg)
EXPOSE(CrownLoaderView, Component, _crownAnimator, HideLoader, TriggerEndAnimation)
ANIMATION_NEEDS(CrownLoaderView, "_crownAnimator", Parameter("EndAnim"))
EXPOSE(CircleLoader, Component, _frameInterval, _step, SetActive)

void LoadingBar::OnEnable() {
    SetProgress(0);
    if (!_animateLoadingText) return;
    _dots = Every(*this, DotTime, [this, dots = std::size_t(0)]() mutable {
        // Runs through 0 to 3 dots: after 3, (3 + 1) % 4 gives 0. The first tick shows one dot.
        dots = (dots + 1) % (MostDots + 1);
        _loadingText->SetText(_loadingTextSuffix + std::string(dots, '.'));
    });
}

void CrownLoaderView::HideLoader() {
    _loadingManager->RemoveCrownLoading("CrownLoaderView HideLoader");
}

void CircleLoader::Update() {
    // With an interval of 5 and a step of 30 degrees, a full turn takes 12 jumps, or 60 frames.
    if (++_frames < _frameInterval) return;
    _frames = 0;
    Object().SetLocalRotation(Object().LocalRotation().z - _step);
}

}
