// A spin with all its games, when it is over.
#pragma once

#include "app/Runtime.h"
#include "engine/core/Records.h"

namespace App {

struct SpinEndModel {
    bool IsFinished = true;
    bool IsJackpotWin = false;
    int64_t TotalWinAmount = 0;
    int64_t LotteryTicketsWon = 0; // all that the player has now
    int64_t BigWinThreshold = 0;
    KVR::SlotEngine::Client::WinTypes WinType{};
};

}
