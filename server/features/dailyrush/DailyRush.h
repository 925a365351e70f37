// The missions of the day.
#pragma once

#include "server/core/Game.h"

namespace Server {

bool HasMissionToCollect(const Player& player);
void PushDailyRush(Request& request); // with its gold rush

}
