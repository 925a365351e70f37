/*
 * Translates what happens to machines into game states and lobby commands. Initialize makes the
 * controller known to the lobby and CRM managers, enters the Lobby state and then subscribes to
 * the machine, loading and state streams. Dispose ends those subscriptions and withdraws the
 * controller from the CRM manager.
 */
#include "app/lobby/scene/LobbyStateController.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(Lobby, LobbyStateController, ILobbyStateController)

void LobbyStateController::Initialize() {
    _lobbyManager->StateController = this;
    _crmManager->LobbyStateController = this;
    GoToHome();

    _slotMachineManager->CloseMachine().Subscribe(*this, [this] {
        // A machine that closes while the game is in some other state must not pull the player
        // back to the lobby.
        if (_stateManager->GameCurrentState().Value() == GameState::VelmoraMachine) GoToHome();
    });
    _slotMachineManager->MachineOpened().Subscribe(*this,
                                                   [this] { _stateManager->SetGameState(GameState::VelmoraMachine); });
    Forward(_slotMachineManager->MachineWaitingToOpen(), GoToMachine);
    Forward(_slotMachineManager->MachineWaitingToScrollToIt(), ScrollToMachine);

    const auto hideMenu = [this] { HideMenu.Execute(); };
    _slotMachineManager->IsGamePlaying().WhereEquals(true).Subscribe(*this, hideMenu);
    _loadingManager->Visible.WhereEquals(true).Subscribe(*this, hideMenu);
    _stateManager->GameCurrentState().Skip(1).Subscribe(*this, hideMenu);
}

void LobbyStateController::Dispose() {
    EndOwned();
    // The pointer is cleared only if it still leads here, so a controller that has since taken its
    // place stays registered.
    if (_crmManager && _crmManager->LobbyStateController == this) _crmManager->LobbyStateController = nullptr;
}

void LobbyStateController::Forward(const Property<int64_t>& waitingMachine, Command<int64_t>& command) {
    // Zero means that no machine is waiting, so it is never passed on as an id.
    waitingMachine.WhereNotEquals(0).Subscribe(*this, [&command](int64_t id) { command.Execute(id); });
}

}
