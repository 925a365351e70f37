/*
 * Registers the mini games manager under its interface and for start-up and shutdown.
 */
#include "app/core/start/Bindings.h"

#include "app/features/minigames/MiniGamesManager.h"

namespace App {

void BindMiniGamesManager(Container& services) {
    services.Bind<MiniGamesManager>().As<IMiniGamesManager, IInitializable, IDisposable>();
}

}
