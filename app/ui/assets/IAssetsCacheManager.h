// When downloaded things were last used, so that those unused for long can be deleted.
#pragma once

#include <string_view>

namespace App {

enum class CachedAssetType {
    Texture, // its key is the path of its file
    Bundle   // its key is that of an asset in it
};

class IAssetsCacheManager {
public:
    virtual ~IAssetsCacheManager() = default;
    virtual void CacheAssetUsage(std::string_view key, CachedAssetType type) = 0; // it is used now
    virtual void RemoveAssetUsage(std::string_view key) = 0;
};

}
