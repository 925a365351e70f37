/*
 * Keeps a button in step with the game. Awake passes taps on to OnClick and ties five streams to
 * one refresh, which calls the virtual SetInteractable with CanExitMachine. That method works out
 * the whole state from current values each time.
 */
#include "app/lobby/tophud/HudButton.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(HudButton, Component, _button, _disabledInProviders, _disabledInRounds, _disabledUntilRest)
OPTIONAL_REFERENCES(HudButton, _button)

void HudButton::Awake() {
    if (!_button) _button = Get<Button>();
    _button->onClick.Add(*this, [this] { OnClick.Execute(); });
    const Property<bool>& canExit = _preventMachineExitService->CanExitMachine;
    // A state set by a direct call lasts only until one of these streams reports again.
    const auto refresh = [this, &canExit] { SetInteractable(canExit.Value()); };
    canExit.Subscribe(*this, refresh);
    _stateManager->GameCurrentState().Subscribe(*this, refresh);
    _slotMachineManager->IsGamePlaying().Subscribe(*this, refresh);
    _slotMachineManager->IsAtRest().Subscribe(*this, refresh);
    _slotEngineController->RespinHandler.IsInRespins.Subscribe(*this, refresh);
}

// Respins follow each other at once: between them it would only flash.
void HudButton::SetInteractable(bool interactable) {
    const bool isInProvider = _stateManager->GameCurrentState().Value() == GameState::ProviderMachine;
    const bool isInRound = _slotMachineManager->IsGamePlaying().Value();
    // When the app ends in a round, the session at the machine goes before the buttons.
    const auto* session = _slotEngineController.Get();
    // AreDue bridges the gap between two respins, when IsInRespins may be false.
    const bool isInRespins =
        isInRound && session && (session->RespinHandler.AreDue || session->RespinHandler.IsInRespins.Value());
    // Each condition is a veto: with _disabledInRounds set, a round keeps the button off even when
    // true is passed in.
    _button->SetInteractable(interactable && !isInRespins && !(_disabledInProviders && isInProvider) &&
                             !(_disabledInRounds && isInRound) &&
                             !(_disabledUntilRest && !_slotMachineManager->IsAtRest().Value()));
}

}
