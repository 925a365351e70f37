// The player's Facebook account on this device.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

#include <functional>
#include <string>

namespace Runtime {
struct AnalyticsEvent;
}

namespace App {

struct FacebookLoginResult {
    std::string Error; // empty: Facebook has named none
};
using FacebookLoginHandler = std::function<void(const FacebookLoginResult&)>;

class IFacebookService {
public:
    virtual ~IFacebookService() = default;
    virtual std::string Token() const = 0; // empty while there is none
    // Facebook's own dialog, unless there is a token already. Fails before it is ready.
    virtual void Login(FacebookLoginHandler onSuccess, FacebookLoginHandler onFailure) = 0;
    virtual void Logout() = 0; // of Facebook only
    // Empty when Facebook does not tell it; otherwise the player's profile has it too.
    virtual void GetEmail(std::function<void(const std::string&)> onEmail) = 0;
    virtual void LogAppEvent(const AnalyticsEvent& event) = 0;
    // Signs the player out, whatever the account, and starts over from the login screen.
    virtual void RequestLogout(bool withFacebookLogout) = 0;

    Property<bool> Ready;
};

}
