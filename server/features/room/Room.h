// The room of a machine: who plays there sees the others.
#pragma once

#include "server/slots/Machines.h"

namespace Server {

// What a feature adds to the answer to JOIN_ROOM, or pushes right after it.
using JoinPart = Part<struct AtJoin, Request&, const Machine&, KeyValueObject&>;

void StandUp(Request& request); // tells the others

}
