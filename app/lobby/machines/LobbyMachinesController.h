// Puts the server's lobbies on the screen while the player is in the lobby, and fetches the first machine ahead.
#pragma once

#include "app/features/ftue/IFtueManager.h"
#include "app/lobby/machines/ILobbyMachinesController.h"
#include "app/lobby/machines/LobbyMachinesView.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/data/MachineDataManager.h"

namespace App {

// It is the Owner of its own subscriptions and of the scroll wait, and passes itself to each of
// them.
class LobbyMachinesController : public ILobbyMachinesController, public IInitializable, public Owner {
public:
    // Channels run from 0 to 1; on a scale of 255 this is 255, 235, 4.
    static constexpr Color LogColor{1, 0.92156863f, 0.015686275f};

    void Initialize() override;

    // May be null, as may FirstMachine, so callers have to check and ask again later.
    SceneObject* PromosContainer() const override;
    SEMachineItem* FirstMachine() const override;
    // Goes straight to the view and does not wait for the lobbies to arrive.
    void OpenLobby(LobbyType type) override { _view->SetActivePanel(type); }

private:
    void OnLobbies(const std::vector<LobbyData>& lobbies);
    void DownloadFirstMachine();
    void ScrollToMachine(int64_t id);

    Injected<LobbyMachinesView> _view;
    Injected<IStateManager> _stateManager;
    Injected<ILobbyStateController> _stateController;
    Injected<IFtueManager> _ftueManager;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<IMachineDownloadManager> _machineDownloadManager;

    // Kept so that a new scroll request can stop the one still waiting for the first panel.
    TimerHandle _scrollWait;
};

}
