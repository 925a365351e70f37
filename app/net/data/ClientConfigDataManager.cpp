#include "app/net/data/ClientConfigDataManager.h"

#include "app/net/models/ZoneLoginResponse.h"

namespace App {

void ClientConfigDataManager::Initialize() {
    _loginResponses->OnReceived().Subscribe(
        *this, [this](const ZoneLoginResponse& login) { LobbyBackground.Set(login.LobbyBg); });
}

}
