// Answers about a machine's room. After a failed join or spin the player is told so, and goes back to the lobby.
#include "app/features/ftue/IFtueManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/access/IMachineLockManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/SpinSessionBaseResponseService.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/core/Routine.h"

namespace App {

namespace {

// Shared by a refused join and a failed spin, so that both say the same.
void OfferAnotherTry(IPopupManager& popups) {
    popups.ShowOops("Looks like something went wrong.\nPlease try entering the slot again.", "TRY AGAIN");
}

}

// An answer with MachineInfo is a seat and goes to the subscribers. One without it is a refusal,
// which ends here with a popup.
class JoinRoomBaseResponseService final : public BaseResponseService<JoinRoomResponse> {
public:
    JoinRoomBaseResponseService() : BaseResponseService(ServerCommands::JoinRoom) {}

private:
    bool InterruptNotification(const JoinRoomResponse& response) override {
        if (response.MachineInfo) return false;
        // Looked up before the way to the lobby starts, because LockedMachine reads the active
        // machine's id and leaving may change it.
        const MachinePtr locked = LockedMachine();
        // A machine counts from before its seat is asked for. Without one, the refusal is of a visit that is over.
        if (_slotMachineManager->IsInMachine().Value()) _lobbyManager->PrepareAndGoToLobby(true);
        // A machine with Level 20 gives "This machine unlocks at level 20." In all other cases the
        // player is asked to try again.
        if (locked)
            _popupManager->ShowNote("LOCKED", fmt::format("This machine unlocks at level {}.", locked->Level), "OK",
                                    "symbol/lock");
        else
            OfferAnotherTry(*_popupManager);
        return true;
    }

    // Links lead also to machines that are still locked, and the server decides.
    MachinePtr LockedMachine() const {
        // There may be no active machine, so the id is checked before it is used. The result is
        // null then, and also for a machine that is not locked.
        const auto id = _slotMachineManager->ActiveMachineId().Value();
        return id && _machineLockManager->IsLocked(*id) ? _machineDataManager->GetMachineData(*id) : nullptr;
    }

    Injected<IMachineLockManager> _machineLockManager;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<IPopupManager> _popupManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ILobbyManager> _lobbyManager;
};
REGISTER_RESPONSE_SERVICE(JoinRoomBaseResponseService)

SpinSessionBaseResponseService::SpinSessionBaseResponseService() : BaseResponseService(ServerCommands::SpinSes) {}

// An answer with an Error never reaches OnReceived. Whoever waits for a spin to end has to listen
// to OnSpinFailed as well.
bool SpinSessionBaseResponseService::InterruptNotification(const SpinSessionResponse& response) {
    if (!response.Error) return false;
    Fail();
    return true;
}
// Reached from an answer with an Error and, through OnUnreadable, from one that could not be read.
// To the player both are the same lost spin.
void SpinSessionBaseResponseService::Fail() {
    // Comes before any return, so that the reels stop and the bet comes back even while
    // _ftueManager is active.
    _spinFailed.OnNext();
    // While _ftueManager is active the player gets no popup and stays in the machine. The pointer
    // is tested first because there may be no such manager.
    if (_ftueManager && _ftueManager->IsActive()) return;
    OfferAnotherTry(*_popupManager);
    // The answer can arrive after the player has left, and then there is no machine to close.
    if (_slotMachineManager->IsInMachine().Value()) _slotMachineManager->CloseMachine().Execute();
}
REGISTER_RESPONSE_SERVICE(SpinSessionBaseResponseService)

class KickInactiveUserResponseService final : public BaseResponseService<EmptyResponse> {
public:
    KickInactiveUserResponseService() : BaseResponseService(ServerCommands::KickToLobby) {}

private:
    // Subscribers have heard of the kick by now, also when an active _ftueManager keeps the
    // machine open.
    void OnAfterNotification(const EmptyResponse&) override {
        if (!_ftueManager || !_ftueManager->IsActive()) _slotMachineManager->CloseMachine().Execute();
    }

    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IFtueManager> _ftueManager;
};
REGISTER_RESPONSE_SERVICE(KickInactiveUserResponseService)

class WarnInactiveUserResponseService final : public BaseResponseService<EmptyResponse> {
public:
    WarnInactiveUserResponseService() : BaseResponseService(ServerCommands::WarnInactiveUser) {}

private:
    void OnAfterNotification(const EmptyResponse&) override { _popupManager->ShowOnce("StillPlayingPopup"); }

    Injected<IPopupManager> _popupManager;
};
REGISTER_RESPONSE_SERVICE(WarnInactiveUserResponseService)

// What the others in the room do matters to the social panel only.
template <class T>
class SocialResponseService : public BaseResponseService<T> {
protected:
    using BaseResponseService<T>::BaseResponseService;

private:
    // The setting is read when the answer is delivered. While the panel is hidden, answers are
    // dropped and not kept, so a panel shown again starts with the next one. It is final, so a
    // derived service cannot get round the setting.
    bool InterruptNotification(const T&) final { return _sessionSettings->HideSocialPanel.Value(); }

    Injected<ISessionSettingsDataManager> _sessionSettings;
};
// Written out, like the two below, because RESPONSE_SERVICE would derive from BaseResponseService
// directly and lose the social filter.
struct EnterExitResponseService final : SocialResponseService<EnterExitResponse> {
    EnterExitResponseService() : SocialResponseService(ServerCommands::RoomEnterExit) {}
};
struct RoomSpinResponseService final : SocialResponseService<RoomSpinResponse> {
    RoomSpinResponseService() : SocialResponseService(ServerCommands::RoomSpin) {}
};
struct RoomStatusResponseService final : SocialResponseService<RoomStatusResponse> {
    RoomStatusResponseService() : SocialResponseService(ServerCommands::RoomStatus) {}
};
REGISTER_RESPONSE_SERVICE(EnterExitResponseService)
REGISTER_RESPONSE_SERVICE(RoomSpinResponseService)
REGISTER_RESPONSE_SERVICE(RoomStatusResponseService)

}
