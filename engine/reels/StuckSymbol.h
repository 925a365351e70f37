// On a symbol that stays in its cell over several spins.
#pragma once

#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class StuckSymbol : public Runtime::Component {
public:
    Runtime::Ref<Runtime::SceneObject> symbol;
};

}
