/*
 * Declares one query about a player's tutorial bonuses, counted in coins.
 */
#pragma once

#include "server/core/Game.h"

namespace Server {

int64_t TakenTutorialBonuses(Game& game, const Player& player); // coins

}
