// What the server last said of the lottery.
#pragma once

#include "app/Runtime.h"
#include "app/net/models/MiniGameResponses.h"
#include "runtime/streams/Command.h"

namespace App {

struct ILotteryDataManager {
    Property<std::shared_ptr<App::LotteryData>> LotteryData; // a new one with each answer
    Command<std::shared_ptr<LotteryResultsData>> LotteryResults;
};

}
