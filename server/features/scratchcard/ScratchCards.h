// Scratch cards that features grant. A card is decided when it is dealt, and paid once.
#pragma once

#include "server/core/Game.h"

namespace Server {

std::string DealScratchCard(Request& request); // its id, with which the client asks for it
KeyValueObject TellScratchCard(const Player& player, const std::string& id);

}
