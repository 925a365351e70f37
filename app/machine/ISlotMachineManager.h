// Which slot machine is open.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

namespace App {

class ISlotMachineManager {
public:
    virtual ~ISlotMachineManager() = default;
    virtual const Property<bool>& IsInMachine() const = 0; // or loading one
    virtual Command<>& CloseMachine() = 0;                 // and back to the lobby
};

}
