// Does what a message's button says.
#pragma once

#include "app/Runtime.h"

#include <string>

namespace App {

class InboxActionStarter {
public:
    std::string RequestedMachineMessageId; // of the message that opens a machine; goes with the next JOIN_ROOM
};

}
