/*
 * Keeps a game state and a machine state, each with the value it had before. Initialize ties the
 * machine state to the provider's state, to whether a game is playing and to whether the reels
 * spin, and the latest change among them sets it. The game state has no source here and changes
 * through SetGameState alone.
 */
#include "app/machine/state/StateManager.h"

#include "app/core/start/Services.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, StateManager, IStateManager)

void StateManager::Initialize() {
    // Skip(1) drops the first value of the stream, so only later ones move the machine state.
    _providersManager->MachineState.Skip(1).Subscribe(*this, [this](ProviderMachineState state) {
        SetMachineState(state == ProviderMachineState::Running   ? MachineState::Playing
                        : state == ProviderMachineState::Results ? MachineState::Results
                                                                 : MachineState::Idle);
    });
    _slotMachineManager->IsGamePlaying().Skip(1).Subscribe(*this, [this] {
        // A game that begins or ends switches between Idle and GameStarted; Playing and Results
        // stay as they are.
        const MachineState state = _machineCurrentState.Value();
        if (state == MachineState::Idle || state == MachineState::GameStarted) SetMachineState(StateWithReelsAtRest());
    });
    _slotMachineManager->IsReelSpinning().Skip(1).Subscribe(*this, [this](bool isSpinning) {
        SetMachineState(isSpinning ? MachineState::Playing : StateWithReelsAtRest());
    });
}

void StateManager::SetGameState(GameState state) {
    Log::Info("Game state ---- {}", EnumName(state));
    _gamePreviousState = _gameCurrentState.Value();
    _gameCurrentState.Set(state);
}

void StateManager::SetMachineState(MachineState state) {
    Log::Info("Machine state ---- {}", EnumName(state));
    // The old value has to be read before Set replaces it. Setting the same state twice makes
    // previous and current equal.
    _machinePreviousState = _machineCurrentState.Value();
    _machineCurrentState.Set(state);
}

MachineState StateManager::StateWithReelsAtRest() const {
    return _slotMachineManager->IsGamePlaying().Value() ? MachineState::GameStarted : MachineState::Idle;
}

}
