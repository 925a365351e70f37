// What the server last said of the daily missions.
#pragma once

#include "app/Runtime.h"
#include "app/net/models/MissionResponses.h"
#include "runtime/streams/Property.h"

namespace App {

struct IDailyRushDataManager {
    virtual ~IDailyRushDataManager() = default;

    Property<std::shared_ptr<DailyAndGoldRushData>> DailyRushData; // a new one with each answer
};

}
