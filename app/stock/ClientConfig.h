// A client's accounts with the outside services, for a build that serves several clients with one login scene.
#pragma once

#include "runtime/assets/Config.h"

#include <optional>
#include <string>

namespace App {

class AppsFlyerObjectHandler;

struct ClientAppsFlyerData {
    std::string DevKey, IosAppId, AndroidAppId, ForWebSetInIndexHtml;
};
struct ClientBrazeData {
    std::string IosApiKey, IosEndpoint, AndroidApiKey, AndroidEndpoint, AndroidFirebaseSenderId;
};
struct ClientLevelPlayData {
    std::string IosAppKey, AndroidAppKey;
};

struct ClientConfig {
    int32_t FacebookSelectedAppIndex = 0;
    std::optional<ClientAppsFlyerData> AppsFlyerData;
    ClientBrazeData BrazeData;
    ClientLevelPlayData LevelPlayData;

    // Both before their service starts.
    void SetFacebookAppIdIndex() const;
    void SetAppsFlyerData(AppsFlyerObjectHandler& handler) const; // what is empty here stays as the scene has it
};

}

template <>
struct Runtime::AssetType<App::ClientConfig> : ConfigAsset<App::ClientConfig> {};
