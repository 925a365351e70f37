#include "app/core/start/Bindings.h"

#include "app/lobby/ILobbyManager.h"

namespace App {

namespace {

struct IdleLobbyManager final : ILobbyManager {
    void PrepareAndGoToLobby(bool) override {}
};

}

void BindLobbyManager(Container& services) {
    services.Bind<IdleLobbyManager>().As<ILobbyManager>();
}

void BindLobbyIconsDownloadingManager(Container&) {}

void BindLobbySectionsManager(Container&) {}

}
