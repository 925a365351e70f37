/*
 * Binds the services of the start. LoginManager is also bound as itself, because WaitObjects is
 * not in its interface.
 */
#include "app/core/start/Bindings.h"

#include "app/net/login/LoginManager.h"
#include "app/net/login/StartupValidationService.h"

namespace App {

void BindStartupValidationService(Container& services) {
    services.Bind<StartupValidationService>().As<IStartupValidationService, IInitializable>();
}

void BindLoginManager(Container& services) {
    services.Bind<LoginManager>().As<ILoginManager, LoginManager>();
}

}
