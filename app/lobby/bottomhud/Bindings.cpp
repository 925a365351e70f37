/*
 * Registers the bottom bar's controller by its interface and exposes the view's container
 * component.
 */
#include "app/core/start/Bindings.h"

#include "app/lobby/bottomhud/IBottomHudController.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(BottomHudViewContainer, Component)

void BindBottomHudController(Container& services) {
    services.Bind<IBottomHudController>();
}

}
