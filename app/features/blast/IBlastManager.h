// The blast event: spins fill a bar that gives picks on a board.
#pragma once

#include "app/Runtime.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/models/MiniGameResponses.h"
#include "runtime/streams/Property.h"

namespace App {

class IBlastManager {
public:
    virtual ~IBlastManager() = default;

    virtual void Play() = 0; // opens the board, in a machine once that rests
    virtual void Buy() = 0;  // more picks
    virtual void LogPlayButtonBi(std::string_view trigger, IBIManager::TriggerType type) = 0;

    // Only the manager writes these.
    Property<bool> IsActive, IsActiveInSlotMachine;
    Property<std::shared_ptr<App::BlastData>> BlastData;
    Property<double> MinBet;        // that fills the bar in the open machine
    Property<float> EnergyProgress; // 0 to 1
    Property<bool> IsEnergyProgressBlocked;
    Property<int64_t> ExtraTurns; // picks held
    Property<int64_t> Timer;      // seconds left
    Property<int64_t> ActiveBoard;
    Property<double> BoardPrize;
};

}
