// One lottery after the other, for all players together. Lucky spins, rewards and purchases bring tickets.
//
//     curl localhost:PORT/control/lotteryTickets -d '{"count": 20}'
//     curl localhost:PORT/control/luckySpin -d '{}'
//     curl localhost:PORT/control/lotteryDraw -d '{"seconds": 10, "place": 1}'
#pragma once

#include "server/core/Game.h"

namespace Server {

// Between two lotteries they are for the next one. The client learns of them when it next asks.
void GrantLotteryTickets(Request& request, int64_t tickets);

}
