/*
 * Binds the connection and recovery services to the interfaces they serve; both managers are also
 * bound as IInitializable, because their Initialize makes the subscriptions they work from.
 */
#include "app/core/start/Bindings.h"

#include "app/net/recovery/ConnectionLostHandler.h"
#include "app/net/recovery/ConnectionManager.h"
#include "app/net/recovery/RecoveryManager.h"

namespace App {

void BindConnectionManager(Container& services) {
    services.Bind<ConnectionLostHandler>().As<IConnectionLostHandler>();
    services.Bind<ConnectionManager>().As<IConnectionManager, IInitializable>();
}

void BindRecoveryManager(Container& services) {
    services.Bind<RecoveryManager>().As<IRecoveryManager, IInitializable>();
}

}
