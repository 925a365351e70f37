// Who somebody is.
#pragma once

#include "server/core/Game.h"

namespace Server {

// By the proof of a linked account if there is one, otherwise by the device; a new one is made. 0: no proof at all.
int64_t FindPlayer(Game& game, const KeyValueObject& loginParameters);

// Whom a player has become by merges since; nobody when the account is gone.
std::optional<int64_t> PlayerNow(Game& game, int64_t id);

bool HadSignUpBonus(const Player& player); // which the first linked account brings

}
