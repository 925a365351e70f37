// Loads assets by key, and keeps them loaded until they are released.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Assets.h"

#include <map>

namespace App {

namespace ErrorHandler {
bool IsDownloadError(const std::exception_ptr& error); // the network's fault, so worth another try; the log has it then
}

// Lets progress through once it has grown by more than a tenth.
class ProgressSteps {
public:
    bool IsNew(float progress) {
        if (double(progress) <= _last * 1.1) return false;
        _last = progress;
        return true;
    }

private:
    double _last = 0;
};

// Loads of one key share their work and their result, also a failure. With `autoRelease` nothing is kept here.
class AssetLoadHandler : public Owner {
public:
    static constexpr Color LogColor{0, 0, 1};

    std::shared_ptr<void> LoadAsset(const AssetReader& reader, std::string_view key, bool autoRelease);
    void LoadAssetAsync(const AssetReader& reader, std::string_view key, bool autoRelease,
                        Assets::Untyped::Progress onProgress, Assets::Untyped::Result done);
    void ReleaseAsset(std::string_view key);
    void Clear() { _pool.clear(); }

private:
    // A key can stand for a picture and a sound.
    std::map<std::string, std::map<const AssetReader*, std::shared_ptr<void>>, std::less<>> _pool;
};

}
