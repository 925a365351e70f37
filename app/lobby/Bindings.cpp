/*
 * Registers three lobby services with the container, each under the type by which it is asked for
 * and also as IInitializable, the interface that declares their start-up call.
 */
#include "app/core/start/Bindings.h"

#include "app/lobby/LobbyManager.h"
#include "app/lobby/machines/LobbyIconsDownloadingManager.h"
#include "app/lobby/sections/LobbySectionsManager.h"

namespace App {

void BindLobbyManager(Container& services) {
    services.Bind<LobbyManager>().As<ILobbyManager, IInitializable>();
}

void BindLobbyIconsDownloadingManager(Container& services) {
    services.Bind<LobbyIconsDownloadingManager>().As<ILobbyIconsDownloadingManager, IInitializable>();
}

void BindLobbySectionsManager(Container& services) {
    services.Bind<LobbySectionsManager>().As<LobbySectionsManager, IInitializable>();
}

}
