/*
 * Makes FloatingBalanceManager resolvable both by its own type and as IInitializable.
 */
#include "app/core/start/Bindings.h"

#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

void BindFloatingBalanceManager(Container& services) {
    services.Bind<FloatingBalanceManager>().As<FloatingBalanceManager, IInitializable>();
}

}
