// The app's own analytics.
#pragma once

#include <string_view>

namespace App {

class IBIManager {
public:
    enum class TriggerType { TRIGGER_TYPE_AUTOMATIC, TRIGGER_TYPE_USER };

    virtual ~IBIManager() = default;
    // `meta` is JSON, or empty.
    virtual void SendBIEvent(std::string_view action, std::string_view trigger, std::string_view meta = {},
                             TriggerType type = TriggerType::TRIGGER_TYPE_AUTOMATIC, bool log = true) = 0;
};

}
