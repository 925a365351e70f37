// The player's messages.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

namespace App {

class InboxManager {
public:
    Property<int> NewCount;
    Property<bool> IsOpen;
};

}
