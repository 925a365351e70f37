// The first-time experience, which other features make room for.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

namespace App {

class IFtueManager {
public:
    virtual ~IFtueManager() = default;
    virtual bool IsActive() const = 0; // some of its steps are still to come

    Command<> Completed;
};

}
