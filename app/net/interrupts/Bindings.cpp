/*
 * Binds the two interrupt services: the first under its own interface, the second only to be
 * started and disposed of.
 */
#include "app/core/start/Bindings.h"

#include "app/net/interrupts/SlotMachineInterruptService.h"
#include "app/net/interrupts/SlotMachinePopupInterruptService.h"

namespace App {

void BindSlotMachineInterruptServices(Container& services) {
    services.Bind<SlotMachineInterruptService>().As<ISlotMachineInterruptService>();
    services.Bind<SlotMachinePopupInterruptService>().As<IInitializable, IDisposable>();
}

}
