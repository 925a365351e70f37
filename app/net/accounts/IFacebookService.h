// The player's Facebook account on this device.
#pragma once

#include <string>

namespace App {

class IFacebookService {
public:
    virtual ~IFacebookService() = default;
    virtual std::string Token() const = 0; // empty while there is none
    // Signs the player out, whatever the account, and starts over from the login screen.
    virtual void RequestLogout(bool withFacebookLogout) = 0;
};

}
