// The daily wheel, as far as others have a say in it.
#pragma once

#include "server/core/Game.h"

namespace Server {

void EndDailyWheelsRest(Request& request); // and tells the player

}
