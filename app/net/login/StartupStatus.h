// Whether the way to the lobby is stuck, and at what. A service of the login scene.
#pragma once

#include "app/core/config/ClientsManager.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/streams/Container.h"

namespace App {

NAMED_ENUM(StartupStep, Player, Login, Bundles, Features, Lobby) // what is waited for

enum class StartupTrouble { None, ServerAway, Slow };

class StartupStatus : public IInitializable, public Owner {
public:
    void Initialize() override;

    const Property<StartupStep>& Step() const { return _step; }
    const Property<StartupTrouble>& Trouble() const {
        return _trouble;
    } // none while something else speaks to the player
    void Enter(StartupStep step);
    void TryAgain(); // now; it does so by itself too

private:
    void Look();
    StartupTrouble FindTrouble() const;

    Property<StartupStep> _step;
    Property<StartupTrouble> _trouble;
    double _stepSince = 0, _lastConnected = 0; // real time
    Injected<IClientsManager> _clientsManager;
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _state;
    Injected<IPopupManager> _popupManager;
    Injected<IScreenManager> _screenManager;
};

}
