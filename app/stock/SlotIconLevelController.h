// The hint on a locked machine's tile: the level that opens it.
#pragma once

#include "app/net/data/MachineDataManager.h"
#include "runtime/core/Component.h"

namespace App {

class SlotIconLevelController : public Component {
public:
    void Init(int64_t machineId);
    void Activate();                                    // unless it is shown already
    void OnDeactivated() { Object().SetActive(false); } // its animation calls it

private:
    Injected<IMachineDataManager> _machineDataManager;
};

}
