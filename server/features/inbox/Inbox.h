// The player's messages.
#pragma once

#include "server/core/Game.h"

namespace Server {

void RefreshInbox(Request& request); // after paying what a letter may have promised: that letter goes
// Tells of coins that were booked without the player. At a login, before the letters are told.
void LeaveReceipt(Request& request, const std::string& kind, int64_t coins);

}
