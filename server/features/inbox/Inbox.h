// The player's messages.
#pragma once

#include "server/core/Game.h"

namespace Server {

void RefreshInbox(Request& request); // after paying what a letter may have promised: that letter goes

}
