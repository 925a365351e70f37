// The running lottery, counted on between the server's answers.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

#include <cstdint>

namespace App {

struct ILotteryController {
    Property<bool> IsLotteryActive;
    Property<int64_t> LeftSeconds; // to the draw
    Property<float> NextMilestoneSeconds;
    Property<int64_t> CurrentReward;
    int64_t RewardRollupStep = 0; // coins a second
};

}
