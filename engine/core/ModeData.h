// On the root of everything that a game mode shows: its components read here which mode they belong to.
#pragma once

#include "runtime/core/Component.h"

#include <string>

namespace KVR::SlotEngine::Client {

class ModeData : public Runtime::Component {
public:
    std::string mode = "main";

    // "main" for objects that belong to none.
    static std::string Of(const Component& component) {
        auto* data = component.Object().GetInParents<ModeData>();
        return data ? data->mode : "main";
    }
};

}
