#include "app/core/start/Bindings.h"

#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/purchases/PurchaseEvents.h"

namespace App {

namespace {

struct IdlePurchaseManager final : IPurchaseManager {
    void Buy(PurchaseParams purchase) override {
        if (purchase.OnResult) purchase.OnResult(false);
    }
    std::string GetPrice(std::string_view) const override { return {}; }
};

}

void BindPurchasing(Container& services) {
    services.Bind<IdlePurchaseManager>().As<IPurchaseManager>();
    services.Bind<PurchaseEvents>();
}

}
