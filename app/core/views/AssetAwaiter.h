// Waits for several things, each known by a key: pictures, downloads, answers.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

#include <map>
#include <span>
#include <string>

namespace App {

class IImageDownloadManager;

class AssetAwaiter {
public:
    void AddAsset(const std::string& key);    // what was ready stays so
    void MarkAsReady(const std::string& key); // also one that was never added
    bool AreAssetsReady() const;              // also when there is none
    const Property<bool>& AreAllReady() const { return _areAllReady; }

    // Now, or in the first later frame in which all are ready, unless the host ends before.
    void ActivateScreen(Owner& host, std::function<void()> callback) const;

    // Pictures that are to be there when something shows. One that cannot be loaded is not waited for.
    static void LoadImagesBatch(IImageDownloadManager& images, Owner& host, std::function<void()> callback,
                                std::span<const std::string> urls);

private:
    std::map<std::string, bool> _assetsStatus;
    Property<bool> _areAllReady{true};
};

using StatusTracker = AssetAwaiter;

}
