/*
 * Registers the services around the slot machine with the container, each implementation under the
 * type that others inject. Each is also bound as IInitializable, the interface that declares
 * Initialize; a service bound without it could be injected but would not be found among those to
 * initialize.
 */
#include "app/core/start/Bindings.h"

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/SlotMachineManager.h"
#include "app/machine/access/MachineDownloadManager.h"
#include "app/machine/access/MachineLockManager.h"
#include "app/machine/overlay/MachineUI.h"
#include "app/machine/session/BetService.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/machine/state/StateManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/PromoBoxDataManager.h"
#include "app/ui/assets/IAddressablesManager.h"

namespace App {

// Bound under its own class, since it is injected by that type, as TopHudController does.
void BindPreventMachineExitService(Container& services) {
    services.Bind<PreventMachineExitService>().As<PreventMachineExitService, IInitializable>();
}

void BindSlotMachineManager(Container& services) {
    services.Bind<SlotMachineManager>().As<ISlotMachineManager, IInitializable>();
}

void BindMachineDownloadManager(Container& services) {
    services.Bind<MachineDownloadManager>().As<IMachineDownloadManager, IInitializable>();
}

void BindMachineLockManager(Container& services) {
    services.Bind<MachineLockManager>().As<IMachineLockManager, IInitializable>();
}

// Users such as TopHudController and SlotMachineManager ask for IStateManager, so the
// implementation can change here without touching them.
void BindStateManager(Container& services) {
    services.Bind<StateManager>().As<IStateManager, IInitializable>();
}

void BindBetService(Container& services) {
    services.Bind<BetService>().As<IBetService, IInitializable>();
}

void BindMachineUIController(Container& services) {
    services.Bind<MachineUIController>().As<IMachineUIController, IInitializable>();
}

}
