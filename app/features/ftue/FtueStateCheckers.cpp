// What tells the first-time experience where the player is. Without one that is under way they remove themselves.
#include "app/features/ftue/FtueManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Bet.h"
#include "runtime/templates/Expose.h"

namespace App {

// Start decides once: Watch runs only while the experience has steps to come, so a subclass can
// use _ftueManager there and in its callbacks without a null check.
class FtueStateChecker : public Component {
protected:
    void Start() final { _ftueManager && _ftueManager->IsActive() ? Watch() : Destroy(); }
    virtual void Watch() = 0;

    Injected<FtueManager> _ftueManager;
};

class FtueLobbyStateChecker : public FtueStateChecker {
    void Watch() override {
        _lobbyManager->IsLobbyScene.FirstEquals(true).Subscribe(
            *this, [this] { _ftueManager->ProcessState(FtueStateType::Lobby); });
    }

    Injected<ILobbyManager> _lobbyManager;
};
EXPOSE(FtueLobbyStateChecker, Component)

// Beside the machine's controller.
class FtueSlotStatesChecker : public FtueStateChecker {
    void Watch() override {
        namespace Signals = SlotEngine::Project;
        _slotMachineManager->MachineOpened().Subscribe(*this, [this] { Report(FtueStateType::Slot); });
        SignalHub& hub = SignalHub::Global();
        hub.AddListener<Signals::API::BetVerifiedSignal>(*this, [this] { Report(FtueStateType::SpinStart); });
        hub.AddListener<Signals::API::AllGamesCompleteSignal>(*this, [this] { Report(FtueStateType::SpinEnd); });
        hub.AddListener<Signals::Bet::NewMaxBetSignal>(*this, [this] { Report(FtueStateType::NewMaxBet); });
        // The listeners above belong to this component, so destroying it when the experience
        // completes also ends the reports to the manager.
        _ftueManager->Completed.Subscribe(*this, [this] { Destroy(); });
    }
    // The signals come through a global hub and bring no machine along here, so each report adds
    // the controller found on this same object. That is why the checker has to sit beside it.
    void Report(FtueStateType state) { _ftueManager->ProcessState(state, Get<SlotEngineController>()); }

    Injected<ISlotMachineManager> _slotMachineManager;
};
EXPOSE(FtueSlotStatesChecker, Component)

}
