// The missions of the day.
#pragma once

#include "server/core/Game.h"

namespace Server {

void PushDailyRush(Request& request); // with its gold rush

}
