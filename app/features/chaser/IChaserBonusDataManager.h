// What the server last said of the chaser bonus, one mission with a deadline of its own.
#pragma once

#include "app/Runtime.h"
#include "app/net/models/MissionResponses.h"
#include "runtime/streams/Property.h"

namespace App {

struct IChaserBonusDataManager {
    Property<std::shared_ptr<App::ChaserBonusData>> ChaserBonusData; // a new one with each answer

    // For the other indicators beside the machine; ChaserBonusController writes them.
    Property<bool> IsIndicatorActive;
    Property<bool> IsOnHold; // a spin has ended, and its round goes on
};

}
