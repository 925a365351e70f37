// What the game waits for before it opens the lobby.
#pragma once

#include <string_view>

namespace App {

class ILoginManager {
public:
    virtual ~ILoginManager() = default;
    virtual bool IsReady() const = 0; // nothing is waited for
    // By name, so that the log can say what a start is waiting for. Registered twice, it is waited for twice.
    virtual void RegisterWaitObject(std::string_view name) = 0;
    virtual void UnRegisterWaitObject(std::string_view name) = 0; // one that is not registered changes nothing
};

}
