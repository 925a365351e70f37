/*
 * Rebuilds the list of sections from the first lobby of each login response.
 */
#include "app/lobby/sections/LobbySectionsManager.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, LobbySectionsManager)

void LobbySectionsManager::Initialize() {
    _loginResponse->OnReceived().Subscribe(*this, [this](const ZoneLoginResponse& login) {
        // Cleared before the check below, so a login without lobbies does not keep the previous
        // login's sections.
        Sections.clear();
        if (login.Lobbies.empty()) return;
        for (const auto& section : login.Lobbies.front().Sections)
            Sections.push_back({section.Theme, section.TileStart, section.TileLength});
    });
}

}
