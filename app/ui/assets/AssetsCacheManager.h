// Deletes, once a run, the downloaded pictures and bundles that have not been used for as long as the server allows.
#pragma once

#include "app/Runtime.h"
#include "app/core/config/HostsConfig.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/assets/IAssetsCacheManager.h"
#include "runtime/core/Clock.h"
#include "runtime/data/OrderedMap.h"
#include "runtime/streams/Container.h"

#include <optional>

namespace App {

struct AssetUsageData {
    int Type = 0; // a CachedAssetType
    // UTC text in the format that DateText writes and ParseDate reads.
    std::string LastUsageDateString;
};

struct AppCacheConfig {
    // Counted from the last recorded use. With 0, an asset has expired as soon as its use is
    // recorded.
    int TextureExpirationDays = 0, BundleExpirationDays = 0;
};

// Learns of uses only through CacheAssetUsage; what is not reported there has no record and is
// left alone by the clean-up.
class AssetsCacheManager : public IAssetsCacheManager, public IInitializable, public Owner {
public:
    void Initialize() override;
    void CacheAssetUsage(std::string_view key, CachedAssetType type) override;
    void RemoveAssetUsage(std::string_view key) override;

private:
    void RequestConfig();
    void DeleteExpired();
    bool IsExpired(const AssetUsageData& usage) const;
    bool IsBundleInUse(const std::string& bundle) const;
    void Save() const;

    // Set once by the first usable answer. While it is empty, each new connection asks for it
    // again.
    std::optional<AppCacheConfig> _config;
    // Keyed by RecordKey, so a bundle asset's key stands in square brackets.
    OrderedMap<std::string, AssetUsageData> _assetUsageRepo;

    Injected<IAddressablesManager> _addressablesManager;
    Injected<HostsConfig> _hosts;
    Injected<SmartfoxConnectionState> _connectionState;
};

}
