/*
 * Declares the service that brings in the lobby, with the state that keeps a second load from
 * starting.
 */
#pragma once

#include "app/core/session/SessionModel.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/login/IStartupValidationService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class StartupValidationService : public IStartupValidationService, public IInitializable, public Owner {
public:
    void Initialize() override;

    const Property<SceneLoad>& LobbyLoadingHandle() const override { return _lobbyLoadingHandle; }
    void MarkEvent(Event event) override;

private:
    Routine LoadLobby(); // until it succeeds
    Routine TryToLoadLobby();

    Property<SceneLoad> _lobbyLoadingHandle;
    // Stays true once set, so after a new login the download need not be marked again.
    bool _isLobbyDownloaded = false;
    // Runs on through failed attempts and the waits between them, and so blocks a second loop.
    RoutineHandle _loading;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<SmartfoxConnectionState> _state;
    Injected<SessionModel> _sessionModel;
};

}
