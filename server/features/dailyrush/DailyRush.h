// The missions of the day.
#pragma once

#include "server/core/Game.h"

namespace Server {

bool HasUrgentMission(const Player& player); // one that waits to be collected, or runs out
void PushDailyRush(Request& request);        // with its gold rush

}
