/*
 * Binds the ads interface in a container to a manager whose WatchAd does nothing.
 */
#include "app/core/start/Bindings.h"

#include "app/features/ads/IAdsManager.h"

namespace App {

namespace {

struct AdsManager final : IAdsManager {
    void WatchAd() override {}
};

}

void BindAdsManager(Container& services) {
    services.Bind<AdsManager>().As<IAdsManager>();
}

}
