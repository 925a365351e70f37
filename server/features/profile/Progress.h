// Levels, what they unlock, and the tiers that purchases lead to.
#pragma once

#include "server/core/Game.h"

namespace Server {

int XpPercentage(Game& game, const Player& player);
void AddXp(Request& request, int64_t xp); // tells the player of new levels, and pays for them

// What the player may bet: "bets" and "recommendedBet".
KeyValueObject Bets(Game& game, const Player& player);

struct Tiers {
    JsonView current, next; // each with "id", "name" and "vipPoints"
};
Tiers TiersOf(Game& game, const Player& player);

}
