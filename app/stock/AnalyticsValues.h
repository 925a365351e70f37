// An event as the outside services count it.
#pragma once

#include <string>

namespace App {

struct AppsFlyerVo {
    std::string EventName, Value;
};

struct AnalyticsVo {
    std::string EventName, TriggerEventName, Value;
};

}
