// Scratch cards that features grant. A card is decided when it is dealt, and paid once.
#pragma once

#include "server/core/Game.h"

namespace Server {

// Its id, with which the client asks for it. A gift waits for that as long as it lasts; any other card is the player's.
std::string DealScratchCard(Request& request, int64_t giftUntil = 0);
KeyValueObject TellScratchCard(const Player& player, const std::string& id);

}
