// Who somebody is.
#pragma once

#include "server/core/Game.h"

namespace Server {

// By the proof of a linked account if there is one, otherwise by the device; a new one is made. 0: no proof at all.
int64_t FindPlayer(Game& game, const KeyValueObject& loginParameters);

}
