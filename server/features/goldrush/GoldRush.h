// The boards that the points of missions lead through.
#pragma once

#include "server/core/Game.h"

namespace Server {

// For a collected mission: pays the checkpoints that are passed and the board's end, and says so in the collect's
// answer.
void AddGoldRushPoints(Request& request, int64_t points, KeyValueObject& answer);
void TellGoldRush(Request& request, KeyValueObject& dailyRushInfo); // after its time, the next board begins here

}
