// Rewarded ads. This build has no network that serves them, so none is ever available.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

namespace App {

struct IAdsManager {
    virtual ~IAdsManager() = default;
    virtual void WatchAd() = 0;

    Command<> AdClosed;
    Property<bool> IsAdAvailableOnSDK;
};

}
