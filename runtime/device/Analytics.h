// Counts what players do, with a service outside the game's own server.
#pragma once

#include "runtime/core/Async.h"
#include "runtime/data/OrderedMap.h"

namespace Runtime {

struct AnalyticsEvent {
    std::string name;
    std::optional<double> value; // to be summed up
    OrderedMap<std::string, std::string> parameters;
};

namespace Analytics {

Async<bool> Prepare();       // fails with the name of what is missing on the device
void SetCollecting(bool on); // off until then
void Log(const AnalyticsEvent& event);

}

}
