// Who somebody is.
#pragma once

#include "server/core/Game.h"

namespace Server {

// By the proof of a linked account if there is one, otherwise by the device; a new one is made. 0: no proof at all.
int64_t FindPlayer(Game& game, const KeyValueObject& loginParameters);

// Whom a player has become by merges since; nobody when the account is gone.
std::optional<int64_t> PlayerNow(Game& game, int64_t id);

bool HadSignUpBonus(const Player& player); // which the first linked account brings
bool HasMerged(const Player& player);      // with another one, before

// Two players become one, and what everybody is given once counts once: a feature adds the coins of its own that the
// guest has had beside the account.
using GivenTwicePart =
    Part<struct GivenTwice, Game&, const Player& /* account */, const Player& /* guest */, int64_t& /* coins */>;

// Two players become one. A feature that owes the guest something adds that to the account's record here. Afterwards
// the account gets every record and alarm of the guest of which it has none.
using MergePart = Part<struct AtMerge, Game&, Player& /* account */, const Player& /* guest */>;

}
