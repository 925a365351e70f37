// The app's own analytics: events go to the game server one by one, and wait while the player is not logged in.
//
//     _biManager->SendBIEvent(BiCommands::LobbyOpen);    // it happened by itself
//     _biManager->SendUserEvent(BiCommands::OpenStore);  // the player did it
#pragma once

#include "app/Runtime.h"
#include "app/net/analytics/BiCommands.h"
#include "runtime/data/JsonFields.h"

#include <string_view>

namespace App {

class IBIManager {
public:
    enum class TriggerType { TRIGGER_TYPE_AUTOMATIC, TRIGGER_TYPE_USER };

    virtual ~IBIManager() = default;
    // `meta` is JSON, or empty. `log` writes a line for developers; it changes nothing of what is sent.
    virtual void SendBIEvent(std::string_view action, std::string_view trigger = {}, std::string_view meta = {},
                             TriggerType type = TriggerType::TRIGGER_TYPE_AUTOMATIC, bool log = true) = 0;
    // With a record that has JSON_FIELDS as its meta.
    template <class T>
        requires std::is_class_v<T> && (!std::is_convertible_v<const T&, std::string_view>)
    void SendBIEvent(std::string_view action, std::string_view trigger, const T& meta, TriggerType type,
                     bool log = true) {
        SendBIEvent(action, trigger, ToJson(meta).View().Write(), type, log);
    }
    void SendBIEvent(std::string_view action, std::string_view trigger, TriggerType type, bool log = true) {
        SendBIEvent(action, trigger, std::string_view(), type, log);
    }
    void SendUserEvent(std::string_view action, std::string_view trigger = {}) {
        SendBIEvent(action, trigger, TriggerType::TRIGGER_TYPE_USER);
    }
};

}
