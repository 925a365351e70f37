// Keeps the game's state in step with the lobby and the machine that is opened from it.
#pragma once

#include "app/features/crm/ICrmManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/state/IStateManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "runtime/streams/Container.h"

namespace App {

// Implements the commands of ILobbyStateController and, as an Owner, holds the subscriptions made
// in Initialize until Dispose calls EndOwned.
class LobbyStateController : public ILobbyStateController, public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override;
    void Dispose() override;
    // Changes the state and nothing else; the menu is hidden by the subscription to that state.
    void GoToHome() override { _stateManager->SetGameState(GameState::Lobby); }

private:
    // Executes the command with each id other than zero that the property delivers. The command is
    // captured by reference, so it must outlive the subscription, as this object's own commands
    // do.
    void Forward(const Property<int64_t>& waitingMachine, Command<int64_t>& command);

    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<ICrmManager> _crmManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IStateManager> _stateManager;
};

}
