// For developers: what the spin waits for, and for how long already. On an object with a Text.
#pragma once

#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class SpinTasksView : public Runtime::Component {
protected:
    void Update() override;
};

}
