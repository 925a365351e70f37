// What the game server is told at login. It knows players by their device, or by the account that they linked.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/KeyValueObject.h"
#include "runtime/streams/Container.h"

namespace App {

class IFacebookService;
struct SessionModel;
struct SmartfoxConnectionState;

class SmartFoxLoginHandler {
public:
    KeyValueObject CreateLoginParams() const;

    // A player with an account signs in with its token, which comes after the start.
    bool IsWaitingForAccount() const;

private:
    bool IsFacebookConnected() const;
    bool IsAppleConnected() const;

    Injected<SessionModel> _sessionModel;
    Injected<SmartfoxConnectionState> _state;
    Injected<IFacebookService> _facebookService;
};

}
