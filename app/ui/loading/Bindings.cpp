/*
 * Binds LoadingManager under its own interface and those for initializing and disposing.
 */
#include "app/core/start/Bindings.h"

#include "app/ui/loading/LoadingManager.h"

namespace App {

void BindLoadingManager(Container& services) {
    services.Bind<LoadingManager>().As<ILoadingManager, IInitializable, IDisposable>();
}

}
