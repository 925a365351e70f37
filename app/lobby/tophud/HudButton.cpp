#include "app/lobby/tophud/HudButton.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(HudButton, Component, _button, _disabledInProviders, _disabledInRounds)
OPTIONAL_REFERENCES(HudButton, _button)

void HudButton::Awake() {
    if (!_button) _button = Get<Button>();
    _button->onClick.Add(*this, [this] { OnClick.Execute(); });
    const Property<bool>& canExit = _preventMachineExitService->CanExitMachine;
    canExit.Subscribe(*this, &HudButton::SetInteractable);
    _stateManager->GameCurrentState().Subscribe(*this, [this, &canExit] { SetInteractable(canExit.Value()); });
    _slotMachineManager->IsGamePlaying().Subscribe(*this, [this, &canExit] { SetInteractable(canExit.Value()); });
}

void HudButton::SetInteractable(bool interactable) {
    const bool isInProvider = _stateManager->GameCurrentState().Value() == GameState::ProviderMachine;
    const bool isInRound = _slotMachineManager->IsGamePlaying().Value();
    _button->SetInteractable(interactable && !(_disabledInProviders && isInProvider) &&
                             !(_disabledInRounds && isInRound));
}

}
