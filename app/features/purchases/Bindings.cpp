/*
 * Binds the purchase services to the types by which the rest of the app asks for them; those that
 * subscribe to events at the start are bound as IInitializable too.
 */
#include "app/core/start/Bindings.h"

#include "app/features/purchases/MobilePurchaseManager.h"
#include "app/features/purchases/PurchaseEnding.h"
#include "app/features/purchases/PurchaseListeners.h"
#include "app/features/purchases/PurchaseProductFetcher.h"
#include "app/features/purchases/PurchaseRecovery.h"

namespace App {

void BindPurchasing(Container& services) {
    services.Bind<MobilePurchaseManager>().As<MobilePurchaseManager, IPurchaseManager, IInitializable>();
    services.Bind<PurchaseProductFetcher>().As<PurchaseProductFetcher, IInitializable>();
    // Has no Initialize, so it is bound plainly: it acts when the store, the managers or recovery
    // call it.
    services.Bind<PurchaseEvents>();
    services.Bind<PurchaseRecovery>().As<PurchaseRecovery, IInitializable>();
    services.Bind<PurchaseLogger>().As<PurchaseLogger, IInitializable>();
    services.Bind<PurchaseBI>().As<PurchaseBI, IInitializable>();
    services.Bind<PurchaseUIHelper>().As<PurchaseUIHelper, IInitializable>();
    services.Bind<PurchaseEnding>().As<PurchaseEnding, IInitializable>();
}

}
