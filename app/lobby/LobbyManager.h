// Knows whether the lobby's scene is up, does what is due when it first is, and brings the player back to it.
#pragma once

#include "app/core/session/SessionModel.h"
#include "app/features/bonuscodes/IBonusManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/IPopupManager.h"

namespace App {

// Callers see only ILobbyManager. The private methods run from the subscriptions made in
// Initialize or from the wait for the profile, and as Owner the manager is what those
// subscriptions are tied to.
class LobbyManager : public ILobbyManager, public IInitializable, public Owner {
public:
    void Initialize() override;
    void PrepareAndGoToLobby(bool leaveRoom) override;

private:
    void OnSceneChanged(const std::string& name);
    // Runs once, some frames after IsLobbyScene first becomes true; later returns to the lobby
    // don't repeat it.
    void OnFirstLobby();
    void RefreshDailyWheel();
    // Does the actual move, without asking for the profile or leaving the room;
    // PrepareAndGoToLobby does that beforehand.
    void GoToLobby();
    // Doesn't block: it subscribes and returns, and the loader goes when the scene is there.
    void WaitForLobbyAndHideLoader();

    Injected<IBonusManager> _bonusManager;
    Injected<IAudioManager> _audioManager;
    Injected<IPopupManager> _popupManager;
    Injected<SessionModel> _sessionModel;
    Injected<IRequestService> _requestService;
    Injected<ISessionSettingsDataManager> _sessionSettingsDataManager;
    Injected<ILoadingManager> _loadingManager;
    // Cleared on each way to the lobby, after the machine was told to close.
    Injected<SlotMachineModel> _slotMachineModel;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IProvidersManager> _providersManager;
    Injected<IResponseService<ProfileDataResponse>> _profileDataResponseService;
    Injected<IResponseService<ZoneLoginResponse>> _zoneLoginResponse;
    Injected<SmartfoxConnectionState> _connectionState;

    AnswerWait _wayBack;                                  // for the profile
    SerialSubscription _wheelAtLogin, _wheelAtConnection; // one of each waits at most
};

}
