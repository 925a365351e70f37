/*
 * Binds FtueManager to the container under its own type and three interfaces.
 */
#include "app/core/start/Bindings.h"

#include "app/features/ftue/FtueManager.h"

namespace App {

void BindFtueManager(Container& services) {
    services.Bind<FtueManager>().As<FtueManager, IFtueManager, IInitializable, IDisposable>();
}

}
