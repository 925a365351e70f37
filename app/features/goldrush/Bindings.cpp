/*
 * Registers the gold rush's controller under the interfaces its users ask for, and MissionGames
 * beside it.
 */
#include "app/core/start/Bindings.h"

#include "app/features/dailyrush/MissionGames.h"
#include "app/features/goldrush/GoldRushController.h"

namespace App {

void BindGoldRushController(Container& services) {
    services.Bind<GoldRushController>().As<IGoldRushController, IInitializable, IDisposable>();
    services.Bind<MissionGames>();
}

}
