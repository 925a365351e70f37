/*
 * Ties the lobby's data and navigation signals to the machines view. Initialize subscribes to the
 * list of lobbies, to requests to open or scroll to a machine, and to the game state, which
 * decides whether the view is visible. A list that arrives builds the categories and then has one
 * machine downloaded ahead. The two accessors read the first category panel, so what they return
 * depends on whether a list has been through already.
 */
#include "app/lobby/machines/LobbyMachinesController.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "app/lobby/categories/CategoriesView.h"
#include "app/lobby/categories/CategoryHandler.h"

namespace App {

REGISTER_SERVICE(Lobby, LobbyMachinesController, ILobbyMachinesController)

void LobbyMachinesController::Initialize() {
    InnerLog(*this, "Lobby loaded ---- {} seconds", Time::RealNow());
    _machineDataManager->Lobbies().Subscribe(*this, &LobbyMachinesController::OnLobbies);
    _stateController->GoToMachine.Subscribe(*this, [this](int64_t id) { _view->Categories->OpenMachine(id); });
    _stateController->ScrollToMachine.Subscribe(*this, &LobbyMachinesController::ScrollToMachine);
    // The lobby may begin before this or after it.
    _stateManager->GameCurrentState().WhereNotEquals(GameState::None).Skip(1).Subscribe(*this, [this](GameState state) {
        // Skip(1) drops the first state other than None, so visibility is left alone until the
        // state changes again. For Lobby, another state, Lobby, the view is hidden at the second
        // and shown at the third.
        _view->SetVisible(state == GameState::Lobby);
    });
    // Read once, at this moment; the subscription above changes visibility and not this active
    // flag.
    if (_ftueManager->IsActive()) _view->SetActive(false);
}

SceneObject* LobbyMachinesController::PromosContainer() const {
    const CategoryPanel* first = _view->Categories->FirstPanel();
    return first ? first->PromosContainer.Get() : nullptr;
}

// Null while there is no first panel, and also while that panel has no handler yet.
SEMachineItem* LobbyMachinesController::FirstMachine() const {
    const CategoryPanel* first = _view->Categories->FirstPanel();
    return first && first->Handler() ? first->Handler()->FirstMachine() : nullptr;
}

void LobbyMachinesController::OnLobbies(const std::vector<LobbyData>& lobbies) {
    // An empty list leaves the categories as they are.
    if (lobbies.empty()) return;
    _view->Categories->Init(lobbies);
    DownloadFirstMachine();
}

void LobbyMachinesController::DownloadFirstMachine() {
    const auto& machines = _machineDataManager->LobbyMachines().Value();
    // Takes the first match in list order: with a provider machine, one that is coming soon and an
    // ordinary one, the third is chosen.
    const auto first = std::find_if(machines.begin(), machines.end(), [](const MachinePtr& machine) {
        return machine->IsNotProviderMachine() && !machine->IsComingSoon();
    });
    if (first == machines.end()) return;
    const std::string& name = (*first)->ClientName;
    // Every list of lobbies that is not empty leads here again, so a machine already cached must
    // not be requested once more.
    if (_machineDownloadManager->IsMachineCached(name)) return InnerLog(*this, "First machine is cached");
    _machineDownloadManager->StartDownloading(
        name, nullptr, Bound(*this, [this] { InnerLog(*this, "Lazy load first machine Completed!"); }));
}

void LobbyMachinesController::ScrollToMachine(int64_t id) {
    // Only the latest request counts. Without the stop, an earlier wait would also fire once the
    // first panel exists, and the view would be sent to two machines.
    _scrollWait.Stop();
    _scrollWait = When(
        *this, [this] { return _view->Categories->FirstPanel() != nullptr; },
        [this, id] { _view->Categories->ScrollToMachine(id); });
}

}
