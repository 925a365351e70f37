/*
 * Ties the client settings to their JSON keys and refuses a remote configuration that lacks a
 * production address, a zone or a usable port.
 */
#include "app/core/config/ClientConfigs.h"

namespace App {

using namespace Runtime;

// ClientsManager looks up the client's address by this id, so it is required.
JSON_FIELDS(ClientsConfig, Required("SelectedClientId", &ClientsConfig::SelectedClientId))

JSON_FIELDS(ClientRemoteConfig,
            JSON_KEYS(ClientRemoteConfig, AndroidStoreUrl, AppleStoreUrl, PrivacyPolicyUrl, TermsUrl,
                      ResponsibleGamingUrl, DevelopmentSupportUrl, StageSupportUrl, IntegrationSupportUrl,
                      ProductionSupportUrl, SE_SDFPath, SmartfoxPortWebGL, SmartfoxPortMobile, SmartfoxDevAddress,
                      SmartfoxStageAddress, SmartfoxIntegrationAddress, SmartfoxProductionAddress, SmartfoxZone))

int32_t ClientRemoteConfig::SmartfoxPort() const {
#ifdef __EMSCRIPTEN__
    return SmartfoxPortWebGL;
#else
    return SmartfoxPortMobile;
#endif
}

// Checks the port of this platform alone: 0, the default, and 65536 throw, while 65535 passes.
void ClientRemoteConfig::AfterRead() {
    constexpr int LargestPort = 65'535;
    if (SmartfoxProductionAddress.empty() || SmartfoxZone.empty() || SmartfoxPort() <= 0 ||
        SmartfoxPort() > LargestPort)
        throw JsonError("it names no game server: address, port and zone are needed");
}

}
