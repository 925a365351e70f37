/*
 * Binds the bonus manager to its interface, and both services as initializables.
 */
#include "app/core/start/Bindings.h"

#include "app/features/bonuscodes/BonusManager.h"

namespace App {

void BindBonusManager(Container& services) {
    services.Bind<BonusManager>().As<IBonusManager, IInitializable>();
    services.Bind<BrazeNotificationsHandler>().As<IInitializable>();
}

}
