/*
 * Copies the lobby background out of each login answer into a property, so that whoever observes
 * it follows the latest login.
 */
#include "app/net/data/ClientConfigDataManager.h"

#include "app/core/start/Services.h"
#include "app/net/models/ZoneLoginResponse.h"

namespace App {

REGISTER_SERVICE(App, ClientConfigDataManager, IClientConfigDataManager)

void ClientConfigDataManager::Initialize() {
    _loginResponses->OnReceived().Subscribe(
        *this, [this](const ZoneLoginResponse& login) { LobbyBackground.Set(login.LobbyBg); });
}

}
