// Holds the machine while something covers it or its window is minimised, while it celebrates, and while a feature asks
// for it: nothing plays or can be tapped unseen. It also tells when the machine is at rest, for which others wait.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Container.h"

namespace App {

class Covers;
class IMachineUIController;
class ISlotMachineManager;
class SlotEngineController;
class Turns;

class MachineHolds {
public:
    explicit MachineHolds(SlotEngineController& session);
    ~MachineHolds();
    void Listen();
    void Update(); // once a frame, before it is drawn

    // Each call wants its opposite.
    void PauseSpin(bool pause);
    void EnableMachineUI(bool enable);
    void ForgetCalls() { _pauseSpinCount = _disableMachineUiCount = 0; }

private:
    void HoldMachine();
    bool IsAtRest() const;
    bool IsInBonus() const;
    void OnSpecialStateChanged();

    SlotEngineController& _session; // whose part it is, and with which it ends
    Injected<Covers> _covers;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<Turns> _turns;
    Injected<IMachineUIController> _machineUIController;
    int _pauseSpinCount = 0, _disableMachineUiCount = 0;
    bool _featureBlocksWinAnimations = false, _coverBlocksWinAnimations = false;
    std::array<bool, 3> _coming{}; // a celebration that plays, one that waits, a view
};

}
