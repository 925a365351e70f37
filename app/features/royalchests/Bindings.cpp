/*
 * Registers the royal chest services in a container, the manager apart from the controllers and
 * the indicator's shared data.
 */
#include "app/core/start/Bindings.h"

#include "app/features/royalchests/RoyalChestsMachineTrayController.h"
#include "app/features/royalchests/RoyalChestsWinController.h"
#include "app/features/royalchests/indicator/RoyalChestsIndicatorWidgets.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

void BindRoyalChestsManager(Container& services) {
    // Listed under its own type for those that inject it, and as IInitializable because its
    // subscriptions are made in Initialize.
    services.Bind<RoyalChestsManager>().As<RoyalChestsManager, IInitializable>();
}

void BindRoyalChestsControllers(Container& services) {
    services.Bind<RoyalChestsLobbyTrayController>();
    services.Bind<RoyalChestsMachineTrayController>().As<RoyalChestsMachineTrayController, IInitializable>();
    // Bound by its two interfaces alone, unlike the machine tray, which also lists its own type.
    services.Bind<RoyalChestsRecovery>().As<IInitializable, IDisposable>();
    services.Bind<RoyalChestsWinController>();
    services.Bind<RoyalChestsIndicatorSharedData>();
}

}
