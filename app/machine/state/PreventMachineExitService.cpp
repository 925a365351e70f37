/*
 * Works out CanExitMachine again whenever the machine's state or a lock changes. Closing the
 * machine sets it to true regardless of both, and leaves the locks held.
 */
#include "app/machine/state/PreventMachineExitService.h"

#include "app/core/start/Services.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/state/IStateManager.h"

namespace App {

REGISTER_SERVICE(App, PreventMachineExitService)

void PreventMachineExitService::Initialize() {
    _stateManager->MachineCurrentState().Subscribe(*this, &PreventMachineExitService::Recompute);
    _slotMachineManager->CloseMachine().Subscribe(*this, [this] { CanExitMachine.Set(true); });
}

// Locks are not counted: a key locked twice is free after one unlock.
void PreventMachineExitService::Lock(std::string_view key, bool locked) {
    if (locked)
        _locks.emplace(key);
    else
        _locks.erase(std::string(key));
    Recompute();
}

void PreventMachineExitService::Recompute() {
    CanExitMachine.Set(_locks.empty() && _stateManager->MachineCurrentState().Value() != MachineState::Playing);
}

}
