// The chaser bonus.
#pragma once

#include "server/core/Game.h"

namespace Server {

// It then stands in the daily missions' place beside the reels. They go on, but none of them runs out unseen.
bool HasChaser(Request& request);

}
