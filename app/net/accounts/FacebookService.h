#pragma once

#include "app/Runtime.h"
#include "app/net/accounts/IFacebookService.h"
#include "runtime/streams/Container.h"

namespace App {

class SmartFoxServerConnection;
struct SessionModel;
struct SmartfoxConnectionState;

class FacebookService : public IFacebookService, public IInitializable {
public:
    void Initialize() override;
    std::string Token() const override;
    void RequestLogout(bool withFacebookLogout) override;

private:
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<SessionModel> _sessionModel;
};

}
