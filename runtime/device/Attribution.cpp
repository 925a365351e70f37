/*
 * Relays the script's attribution news; Start sets off the installation news only if the setup
 * asks for it.
 */
#include "runtime/device/Attribution.h"

#include "runtime/device/PlatformScript.h"

namespace Runtime::Attribution {

void Start(const Setup& setup) {
    if (setup.tellsInstallation) PlatformScript::Get().TellInstallation();
}

std::string DeviceId() {
    return {};
}

const Observable<AttributionNews>& OnNews() {
    return PlatformScript::Get().attributionNews;
}

}
