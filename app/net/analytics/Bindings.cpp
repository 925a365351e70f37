/*
 * Binds the two analytics services to the interfaces under which the container hands them out.
 */
#include "app/core/start/Bindings.h"

#include "app/net/analytics/BIManager.h"
#include "app/net/analytics/SmartfoxBI.h"

namespace App {

void BindBIManager(Container& services) {
    services.Bind<BIManager>().As<IBIManager, IInitializable>();
}

void BindSmartfoxBI(Container& services) {
    services.Bind<SmartfoxBI>().As<IInitializable>();
}

}
