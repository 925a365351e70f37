// Pictures from the network, kept on the device.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Ref.h"

#include <functional>
#include <string>
#include <string_view>

namespace Runtime {
class Image;
}

namespace App {

class IImageDownloadManager {
public:
    virtual ~IImageDownloadManager() = default;

    // Shows it on the image, if there is one, and then says the address, or an empty text when nothing could be loaded.
    virtual void LoadImage(const std::string& url, Ref<Image> image, std::function<void(const std::string&)> onDone,
                           bool keepInMemory = false, std::string_view settingsKey = {},
                           bool preserveAspect = true) = 0;
};

}
