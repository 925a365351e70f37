// Promotional popups that the server decides on.
#pragma once

#include "runtime/streams/Property.h"

namespace App {

struct ICrmManager {
    Runtime::Property<bool> IsWaitingForResponse; // to GET_POPUPS
};

}
