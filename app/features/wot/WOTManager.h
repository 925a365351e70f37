// The wheel that a week of daily rewards fills.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

namespace App {

class WOTManager {
public:
    bool IsWaitingToShowInCurrentState() const { return IsWaitingToShow.Value() && !IsWaitingForEnteringMachine; }

    Property<bool> IsWaitingToShow;
    bool IsWaitingForEnteringMachine = false; // its screen stays away until then
};

}
