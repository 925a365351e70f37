/*
 * Connects the buttons of the HUD to the signals that enable or block them. Bet buttons gather
 * several independent conditions in flags, and Refresh derives the button's state from all of
 * them, so that the end of one obstacle does not lift another. The max bet button adds a tip on
 * its first press and a spin on a later one, with a flag that remembers which is due.
 */
#include "engine/hud/HudButtons.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/Localization.h"
#include "engine/core/signals/MaxBetTip.h"
#include "engine/core/signals/SpinButtonManager.h"
#include "engine/hud/SpriteManager.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(CloseMenuButton, SimpleButton)
EXPOSE(ClosePaytableButton, SimpleButton)
EXPOSE(PaytableArrowLeftButton, SimpleButton)
EXPOSE(PaytableArrowRightButton, SimpleButton)
EXPOSE(ReturnToLobbyButton, SimpleButton)
EXPOSE(TurboButton, SimpleButton)
EXPOSE(AddCoinsButton, SimpleButton)
EXPOSE(OpenMenuButton, SimpleButton)
EXPOSE(OpenPaytableButton, SimpleButton)
EXPOSE(BetIncreaseButton, SimpleButton)
EXPOSE(BetDecreaseButton, SimpleButton)
EXPOSE(MaxBetButton, SimpleButton)
EXPOSE(AutoSpinButton, Component, autoSpinValue)

void OpenMenuButton::Awake() {
    auto& hub = SignalHub::Global();
    // The collider is switched apart from the enabled state.
    hub.AddListener<Project::API::EnableButtonColliderSignal>(*this, &SimpleButton::EnableCollider);
    hub.AddListener<Project::API::DisableButtonColliderSignal>(*this, &SimpleButton::DisableCollider);
}

void OpenPaytableButton::Awake() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::SlotMenu::DisablePaytableButtonSignal>(*this, &SimpleButton::DisableButton);
    // Once disabled by the signal above, the button comes back when the wins are completed.
    hub.AddListener<Project::UI::WinsCompletedSignal>(*this, &SimpleButton::EnableButton);
    hub.AddListener<Project::API::EnableButtonColliderSignal>(*this, &SimpleButton::EnableCollider);
    hub.AddListener<Project::API::DisableButtonColliderSignal>(*this, &SimpleButton::DisableCollider);
}

// --- bets

void BetButton::Awake() {
    auto& hub = SignalHub::Global();
    // Each listener changes its own flag and leaves the decision to Refresh. If the controls are
    // unlocked while the reels spin, isSpinning still holds the button disabled.
    auto enable = [this] { isEnabled = true, Refresh(); };
    auto disable = [this] { isEnabled = false, Refresh(); };
    hub.AddListener<Project::API::EnableButtonsSignal>(*this, enable);
    hub.AddListener<Project::API::DisableButtonsSignal>(*this, disable);
    hub.AddListener<Project::Paytable::DeactivatePanelSignal>(*this, enable);
    hub.AddListener<Project::Paytable::ActivatePanelSignal>(*this, disable);
    hub.AddListener<Project::UI::SpinAllReelsSignal>(*this, [this] { isSpinning = true, Refresh(); });
    hub.AddListener<Project::UI::DisplayingFinalWinSignal>(*this, [this] { isSpinning = false, Refresh(); });
    hub.AddListener<Project::UI::LockBetControls>(*this, [this] { isLocked = true, Refresh(); });
    hub.AddListener<Project::UI::UnlockBetControls>(*this, [this] { isLocked = false, Refresh(); });
    hub.AddListener<Project::API::EnableButtonColliderSignal>(*this, &SimpleButton::EnableCollider);
    hub.AddListener<Project::API::DisableButtonColliderSignal>(*this, &SimpleButton::DisableCollider);
}

void BetButton::SetHasFurtherStep(bool hasFurtherStep) {
    // The exchange stores the new value and returns the old one, so repeated calls with the same
    // value do not touch the button.
    if (std::exchange(_hasFurtherStep, hasFurtherStep) != hasFurtherStep) Refresh();
}

void BetButton::Refresh() {
    if (isEnabled && !isSpinning && !isLocked && _hasFurtherStep)
        EnableButton();
    else
        DisableButton();
}

void MaxBetButton::Awake() {
    // The base class adds the listeners for the shared conditions; without this call the button
    // would not follow spins or locks.
    BetButton::Awake();
    auto& hub = SignalHub::Global();
    auto forget = [this] { hasDisplayedToolTip = false; };
    // Turning the tip off marks it as already displayed, so the very first press spins. Turning it
    // on clears the mark.
    hub.AddListener<Project::API::ShowTooltipOnMaxBet>(*this, [this](bool show) { hasDisplayedToolTip = !show; });
    // Leaving the level clears the mark, so the next press shows the tip again.
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, forget);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, forget);
    hub.AddListener<Project::Localization::SpritesChangedSignal>(*this, &MaxBetButton::OnSpritesChanged);
}

void MaxBetButton::OnMouseUpAsButton() {
    auto& hub = SignalHub::Global();
    // The bet is raised before the spin events go out, since the press is meant to spin at the
    // maximum.
    hub.Dispatch<Project::Bet::MaxBetSignal>(true);
    // The exchange returns the old mark and sets it in one step: the first press gets false and
    // opens the tip, the second gets true and acts as a press of the spin button.
    if (std::exchange(hasDisplayedToolTip, true)) {
        hub.Dispatch<Project::SpinButtonManager::SpinButtonDownEvent>();
        hub.Dispatch<Project::SpinButtonManager::SpinButtonUpAsButtonEvent>();
    } else {
        hub.Dispatch<Project::MaxBetTip::ActivatePanelSignal>();
    }
}

void MaxBetButton::OnSpritesChanged(const OrderedMap<SpriteName, Asset<Sprite>>& sprites) {
    SetSprites(FindSprite(sprites, SpriteName::MaxBetSpriteDown), FindSprite(sprites, SpriteName::MaxBetSpriteUp));
    SetDisabledSprite(FindSprite(sprites, SpriteName::MaxBetSpriteDisabled));
}

}
