/*
 * Shows the gift when the bonus is due and rests its animation during wins.
 */
#include "app/lobby/tophud/StoreButton.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(StoreButton, HudButton, _bonusObject, _bonusIcon)

namespace {

constexpr double EffectPause = 2; // seconds after a win

}

void StoreButton::UpdateBonusState(int64_t secondsLeft) {
    // Only the latest time left counts: 90 hides the gift and brings it back 90 seconds later.
    _bonusTimer.Stop();
    SetStoreBonusActive(secondsLeft <= 0);
    if (secondsLeft > 0) _bonusTimer = After(*this, double(secondsLeft), [this] { SetStoreBonusActive(true); });
}

void StoreButton::Update() {
    const bool isAnimating = _slotEngineController->IsWinAnimating();
    if (isAnimating != std::exchange(_previousIsAnimating, isAnimating)) OnWinAnimating(isAnimating);
}

void StoreButton::OnWinAnimating(bool isAnimating) {
    // A new win within the pause cancels the pending restart. The first win's end only sets
    // _skippedOnce; later ones restart the icon.
    _effectTimer.Stop();
    if (isAnimating)
        _bonusIcon->Stop();
    else if (std::exchange(_skippedOnce, true))
        _effectTimer = After(*this, EffectPause, [this] { _bonusIcon->Play(); });
}

}
