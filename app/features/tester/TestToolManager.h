// The tester's menu, and what it asks of the open machine.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

#include <string>

namespace App {

class TestToolManager {
public:
    Command<std::string> OnSlotPopupRequested;        // the class of one of the engine's popups
    Command<std::string> OnSlotPopupJackpotRequested; // the name of a popup model
};

}
