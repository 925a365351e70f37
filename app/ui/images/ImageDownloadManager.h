// Fetches each picture once: from memory, else from the device, else from the network.
#pragma once

#include "app/ui/assets/IAssetsCacheManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/streams/Container.h"

#include <map>
#include <set>

namespace App {

// Sizes the image to its picture's shape, inside the rectangle it has now. `padding` is the part left free.
void PreserveAspect(Image& image, float padding = 0);

class ImageDownloadManager : public IImageDownloadManager, public Owner {
public:
    void LoadImage(const std::string& url, Ref<Image> image, std::function<void(const std::string&)> onComplete,
                   bool storeRam, std::string_view prefsString, bool preserveAspect) override;
    void LoadTexture(const std::string& url, std::function<void(Asset<Texture>)> onLoaded, bool storeRam,
                     std::string_view prefsString) override;
    bool RemoveAsset(const std::string& url) override;

private:
    struct Request {
        std::string url, path; // no path: it cannot be kept on the device
        std::function<void(Asset<Texture>)> onLoaded;
        bool storeRam;
        std::string prefsString;

        const std::string& Name() const { return path.empty() ? url : path; }
    };
    Routine Load(Request request);
    Routine FetchImageFromCache(const Request* request, bool* isDelivered);
    Routine DownloadImageByURL(const Request* request);
    void Deliver(const Request& request, Asset<Texture> texture);

    std::map<std::string, Asset<Texture>> _storedTextures;
    std::set<std::string> _downloadingTextures; // until their file is written
    Injected<IAssetsCacheManager> _assetsCacheManager;
};

}
