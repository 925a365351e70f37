/*
 * Switches collecting on one second after Initialize, in two steps: the delay, and then an
 * asynchronous Prepare. If that fails, the error is logged and collecting is not switched on from
 * here.
 */
#include "app/core/platform/AnalyticsService.h"

#include "app/core/start/Services.h"
#include "runtime/core/Log.h"
#include "runtime/core/Routine.h"
#include "runtime/device/Analytics.h"

namespace App {

REGISTER_SERVICE(App, AnalyticsService)

namespace {

constexpr double StartDelay = 1; // seconds: it should not slow the start down

}

void AnalyticsService::Initialize() {
    After(*this, StartDelay, [this] {
        Analytics::Prepare().Then(
            *this, [](bool) { Analytics::SetCollecting(true); },
            [](const AsyncError& error) {
                Log::Error("Could not resolve all Firebase dependencies: {}", error.what());
            });
    });
}

}
