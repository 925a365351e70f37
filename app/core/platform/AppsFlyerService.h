// By what the install-attribution service knows this installation.
#pragma once

#include "app/Runtime.h"
#include "runtime/device/Attribution.h"

namespace App::AppsFlyerService {

inline std::string GetAFID() {
    const std::string id = Attribution::DeviceId();
    return id.empty() ? "Mac/PC" : id;
}

}
