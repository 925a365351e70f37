/*
 * Binds ProvidersManager under its interface, its own type and IInitializable.
 */
#include "app/core/start/Bindings.h"

#include "app/lobby/providers/ProvidersManager.h"

namespace App {

void BindProvidersManager(Container& services) {
    services.Bind<ProvidersManager>().As<IProvidersManager, ProvidersManager, IInitializable>();
}

}
