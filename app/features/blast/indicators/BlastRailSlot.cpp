#include "app/features/blast/IBlastManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "runtime/streams/Container.h"
#include "runtime/templates/Expose.h"

namespace App {

// The event has two indicators and one place in the rail. The energy bar has it while spins can fill that; the side
// indicator below the event's level, and in a machine that takes no part.
class BlastRailSlot : public Component {
    void Awake() override {
        _blastManager->IsActiveInSlotMachine.Subscribe(*this, &BlastRailSlot::Choose);
        _blastManager->BlastData.Subscribe(*this, &BlastRailSlot::Choose);
        _playerProfileManager->Level.Subscribe(*this, &BlastRailSlot::Choose);
    }

    void Choose() {
        const auto& data = _blastManager->BlastData.Value();
        const bool fillsBar = !_prefersSideIndicator && _blastManager->IsActiveInSlotMachine.Value() && data &&
                              _playerProfileManager->Level.Value() >= data->MinLevel;
        _energyIndicator->SetActive(fillsBar);
        _sideIndicator->SetActive(!fillsBar);
    }

    Injected<IBlastManager> _blastManager;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Ref<SceneObject> _energyIndicator, _sideIndicator;
    bool _prefersSideIndicator = false;
};

EXPOSE(BlastRailSlot, Component, _energyIndicator, _sideIndicator, _prefersSideIndicator)

}
