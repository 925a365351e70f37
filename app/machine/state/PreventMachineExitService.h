// Whether the player may leave the machine now: not while its reels turn, nor while a feature holds a lock.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

#include <set>
#include <string>

namespace App {

class ISlotMachineManager;
class IStateManager;

class PreventMachineExitService : public IInitializable, public Owner {
public:
    void Initialize() override;
    void Lock(std::string_view key, bool locked);

    Property<bool> CanExitMachine; // what others set holds until the next change of state or lock

private:
    void Recompute();

    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IStateManager> _stateManager;
    std::set<std::string> _locks; // those that are held
};

}
