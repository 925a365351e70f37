// Machines open to the player by level, or through a promo box. Nothing locks one again.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

#include <cstdint>

namespace App {

class IMachineLockManager {
public:
    virtual ~IMachineLockManager() = default;

    virtual bool IsLocked(int64_t machineId) const = 0; // unknown ones are
    virtual void UnlockMachine(int64_t machineId) = 0;

    Command<int64_t> OnMachineUnlocked; // once for each
};

}
