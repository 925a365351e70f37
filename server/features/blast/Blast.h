// The blast event: spins fill a bar that gives picks, and picks open the places of a board until its gem is found.
//
//     curl localhost:PORT/control/blast -d '{"picks": 5, "board": 2, "energy": 0.9, "seconds": 60}'   each if wanted
//     curl localhost:PORT/control/blastPick -d '{"finds": "gem"}'    or "coins", "nothing": what the next pick finds
//     curl localhost:PORT/control/blastEnd -d '{}'
#pragma once

#include "server/core/Game.h"

namespace Server {

// As a reward of another feature, or bought. They can be used at once: between two events they open the next.
void GrantBlastPicks(Request& request, int64_t picks);

}
