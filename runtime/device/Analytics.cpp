/*
 * Passes events to the script's analyticsEvent stream while collecting is on; what is logged
 * before that is dropped, not kept for later.
 */
#include "runtime/device/Analytics.h"

#include "runtime/device/PlatformScript.h"

namespace Runtime::Analytics {

Async<bool> Prepare() {
    return PlatformScript::Get().Answer(PlatformCall::PrepareAnalytics, [] { return true; });
}

void SetCollecting(bool on) {
    PlatformScript::Get().collectsAnalytics = on;
}

void Log(const AnalyticsEvent& event) {
    PlatformScript& script = PlatformScript::Get();
    if (script.collectsAnalytics) script.analyticsEvent.OnNext(event);
}

}
