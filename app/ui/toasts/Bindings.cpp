/*
 * Binds ToastManager in the container as IToastManager and as IInitializable.
 */
#include "app/core/start/Bindings.h"

#include "app/ui/toasts/ToastManager.h"

namespace App {

void BindToastManager(Container& services) {
    services.Bind<ToastManager>().As<IToastManager, IInitializable>();
}

}
