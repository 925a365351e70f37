/*
 * Registers an ads manager as a service; its WatchAd does nothing.
 */
#include "app/core/start/Services.h"

#include "app/features/ads/IAdsManager.h"

namespace App {

namespace {

struct AdsManager final : IAdsManager {
    void WatchAd() override {}
};

}

REGISTER_SERVICE(App, AdsManager, IAdsManager)

}
