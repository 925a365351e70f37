// The room of a machine: who plays there sees the others.
#pragma once

#include "server/core/Game.h"

namespace Server {

void StandUp(Request& request); // tells the others

}
