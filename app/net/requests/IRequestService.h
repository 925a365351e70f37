// The one road from the app to the game server.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/KeyValueObject.h"

namespace App {

class IRequestService {
public:
    virtual ~IRequestService() = default;
    virtual void SendExtensionRequest(std::string_view command, KeyValueObject parameters = {},
                                      bool useUdp = false) = 0;
};

}
