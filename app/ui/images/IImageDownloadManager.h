// Pictures from the network, kept on the device under the last part of their address.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Ref.h"
#include "runtime/streams/Subject.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Runtime {
class Image;
class Texture;
}

namespace App {

// The callbacks are called once, also inside the call; those of a view are Bound to it. `storeRam` keeps the picture
// in memory for the rest of the run. A download stores its address in the settings under `prefsString`, if that is
// given.
class IImageDownloadManager {
public:
    virtual ~IImageDownloadManager() = default;

    // Shows it on the image, if there is one, and then says the address, or an empty text when nothing could be loaded.
    // With `preserveAspect` the image shrinks to the picture's shape.
    virtual void LoadImage(const std::string& url, Ref<Image> image,
                           std::function<void(const std::string&)> onComplete = nullptr, bool storeRam = false,
                           std::string_view prefsString = {}, bool preserveAspect = true) = 0;
    // None when nothing could be loaded.
    virtual void LoadTexture(const std::string& url, std::function<void(std::shared_ptr<Texture>)> onLoaded,
                             bool storeRam = false, std::string_view prefsString = {}) = 0;
    virtual bool RemoveAsset(const std::string& url) = 0; // from the device; false when it was not there

    Subject<std::string> DownloadCompleted; // stands in for a missing onComplete
};

}
