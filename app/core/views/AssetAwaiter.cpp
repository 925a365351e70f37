/*
 * Keeps a ready flag for each key and mirrors their sum in a property that others can watch.
 * Adding a new key lowers the property, and marking one ready computes it again.
 */
#include "app/core/views/AssetAwaiter.h"

#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/core/Routine.h"

#include <algorithm>

namespace App {

void AssetAwaiter::AddAsset(const std::string& key) {
    // For a known key emplace changes nothing, so neither its flag nor the property falls back.
    if (_assetsStatus.emplace(key, false).second) _areAllReady.Set(false);
}

void AssetAwaiter::MarkAsReady(const std::string& key) {
    _assetsStatus[key] = true;
    _areAllReady.Set(AreAssetsReady());
}

bool AssetAwaiter::AreAssetsReady() const {
    return std::all_of(_assetsStatus.begin(), _assetsStatus.end(), [](auto& asset) { return asset.second; });
}

void AssetAwaiter::ActivateScreen(Owner& host, std::function<void()> callback) const {
    if (AreAssetsReady()) return callback();
    When(
        host, [this] { return AreAssetsReady(); }, std::move(callback));
}

void AssetAwaiter::LoadImagesBatch(IImageDownloadManager& images, Owner& host, std::function<void()> callback,
                                   std::span<const std::string> urls) {
    auto awaiter = std::make_shared<AssetAwaiter>();
    for (const std::string& url : urls) {
        // A blank address is not added, as it would hold up the callback.
        if (url.find_first_not_of(" \t\r\n") == url.npos) continue;
        awaiter->AddAsset(url);
        images.LoadImage(url, nullptr, [awaiter, url](const std::string&) { awaiter->MarkAsReady(url); });
    }
    // The waiting condition holds a bare pointer to the awaiter; the copy in the callback keeps it
    // alive until then.
    awaiter->ActivateScreen(host, [awaiter, callback = std::move(callback)] { callback(); });
}

}
