// On the root of everything that a game mode shows: its components read here which mode they belong to.
#pragma once

#include "runtime/core/Component.h"

#include <string>

namespace KVR::SlotEngine::Client {

class ModeData : public Runtime::Component {
public:
    std::string mode;
};

}
