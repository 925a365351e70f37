// Levels, what they unlock, and the tiers that purchases lead to.
#pragma once

#include "server/core/Game.h"

namespace Server {

int XpPercentage(Game& game, const Player& player);
void AddXp(Request& request, int64_t xp); // tells the player of new levels, and pays for them
// What a feature adds to the news of the levels after that one: "mini_games", "rewards". Run while "levelup" is
// offered.
using LevelUpPart = Part<struct AtLevelUp, Request&, int64_t /* the level before */, KeyValueObject&>;

// What the player may bet: "bets" and "recommendedBet".
KeyValueObject Bets(Game& game, const Player& player);

struct Tiers {
    JsonView current, next; // each with "id", "name" and "vipPoints"
};
Tiers TiersOf(Game& game, const Player& player);

// By how much the player's tier and level multiply a reward: a name in "tierBenefits" or "levelBenefits" of
// economy.json.
double Benefit(Game& game, const Player& player, std::string_view name);
int64_t Improved(Game& game, const Player& player, std::string_view benefit, JsonView amount); // by that, rounded

}
