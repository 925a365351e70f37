// Which advertisement or link brought the player here.
#pragma once

#include "runtime/streams/Observable.h"

namespace Runtime {

struct AttributionNews {
    enum class Kind {
        Installed, // what is known of the installation, at every start
        InstallFailed,
        OpenedByLink,
        OpenFailed,
        Requested, // how its server has answered
    };
    Kind kind;
    std::string text; // JSON, a fault, or a status code
};

namespace Attribution {

struct Setup {
    std::string developerKey, appId;
    bool isDebug = false;
    bool tellsInstallation = true;
};
void Start(const Setup& setup);
std::string DeviceId(); // empty where there is none
const Observable<AttributionNews>& OnNews();

}

}
