/*
 * Supplies a promo click handler that ignores its clicks, and a function that binds it as the
 * transient IPromoClickHandler.
 */
#include "app/core/start/Bindings.h"

#include "app/lobby/promo/IPromoClickHandler.h"

namespace App {

namespace {

struct IdlePromoClickHandler final : IPromoClickHandler {
    void Handle(Owner&, const PromoBoxData&) override {}
};

}

void BindPromoClickHandler(Container& services) {
    services.Bind<IdlePromoClickHandler>().As<IPromoClickHandler>().Transient();
}

}
