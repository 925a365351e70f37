// One build can serve several brands, "clients". Each has its servers and links.
#pragma once

#include "runtime/assets/Config.h"

#include <cstdint>
#include <string>

namespace App {

// Which client this build is for.
struct ClientsConfig {
    std::string SelectedClientId;
};

struct ClientRemoteConfig {
    std::string AndroidStoreUrl, AppleStoreUrl;
    std::string PrivacyPolicyUrl, TermsUrl, ResponsibleGamingUrl;
    std::string DevelopmentSupportUrl, StageSupportUrl, IntegrationSupportUrl, ProductionSupportUrl;
    std::string SE_SDFPath; // where the slot machines' definitions lie

    int32_t SmartfoxPortWebGL = 0, SmartfoxPortMobile = 0;
    std::string SmartfoxDevAddress, SmartfoxStageAddress, SmartfoxIntegrationAddress, SmartfoxProductionAddress;
    std::string SmartfoxZone;

    int32_t SmartfoxPort() const;
    const std::string& StoreUrl() const { return AndroidStoreUrl; }

    void AfterRead(); // throws without a server to connect to
};

}

template <>
struct Runtime::AssetType<App::ClientsConfig> : ConfigAsset<App::ClientsConfig> {};
