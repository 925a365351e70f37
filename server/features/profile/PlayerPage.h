// What players tell about themselves, and what their spins have added up to.
#pragma once

#include "server/core/Game.h"

namespace Server {

KeyValueObject WithPlayerPage(Game& game, const Player& player, KeyValueObject profile); // "additional_info", "stats"

}
