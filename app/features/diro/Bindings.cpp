/*
 * Registers DiroManager with the container, as itself and as IInitializable.
 */
#include "app/core/start/Bindings.h"

#include "app/features/diro/DiroManager.h"

namespace App {

void BindDiroManager(Container& services) {
    services.Bind<DiroManager>().As<DiroManager, IInitializable>();
}

}
