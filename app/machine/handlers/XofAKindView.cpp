/*
 * Shows the banner whose Number matches and reports once, when it begins to fade. Show, Hide and
 * the final switching off follow each other on a single timer, _nextStep, so that starting one
 * step cancels the one before. _onComplete also serves as the mark that a banner is showing.
 */
#include "app/machine/handlers/XofAKindView.h"

#include "app/machine/session/SlotEngineController.h"
#include "app/ui/audio/IAudioManager.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(XofAKindAnimation, Component, Number, _animator, _symbol, _audioClip, Hide)
OPTIONAL_REFERENCES(XofAKindAnimation, _audioClip)
EXPOSE(XofAKindView, Component, _animations)

namespace {

constexpr double Stay = 2, FastStay = 1, ShortestStay = 0.7, Fade = 0.5; // seconds

}

void XofAKindAnimation::Show(const Asset<Sprite>& symbol, std::function<void()> onComplete) {
    _symbol->SetSprite(symbol);
    _symbol->Object().SetActive(symbol != nullptr);
    Object().SetActive(true);
    _showTime = Time::Now();
    _onComplete = std::move(onComplete);
    _animator->SetTrigger("show");
    if (_audioClip) _audioManager->PlayOneShot(_audioClip);

    const bool isFast =
        _slotEngineController->IsAutoSpin.Value() && _slotEngineController->SlotEngineAPI().IsFastAutoSpinMode;
    _nextStep.Stop(); // the one before may still be fading
    _nextStep = After(*this, isFast ? FastStay : Stay, [this] { Hide(); });
}

void XofAKindAnimation::Hide() {
    // Without a callback the banner is already fading, so a second tap does nothing. A tap after
    // 0.4 seconds is ignored, one after 0.8 counts.
    if (!_onComplete || Time::Now() - _showTime < ShortestStay) return;
    _animator->SetTrigger("hide");
    _nextStep.Stop();
    _nextStep = After(*this, Fade, [this] { Object().SetActive(false); });
    // Emptied before it is called, so that a callback which shows the banner again keeps its new
    // one.
    std::exchange(_onComplete, nullptr)();
}

void XofAKindView::Show(int number, const Asset<Sprite>& symbol, std::function<void()> onComplete) {
    for (auto& animation : _animations)
        if (animation->Number == number) return animation->Show(symbol, std::move(onComplete));
    onComplete();
}

}
