/*
 * Registers the wheel's manager under its own type and IInitializable, the screen opener under
 * IInitializable alone.
 */
#include "app/core/start/Bindings.h"

#include "app/features/wot/WOTManager.h"
#include "app/features/wot/WOTScreenOpener.h"

namespace App {

void BindWOTManager(Container& services) {
    services.Bind<WOTManager>().As<WOTManager, IInitializable>();
    services.Bind<WOTScreenOpener>().As<IInitializable>();
}

}
