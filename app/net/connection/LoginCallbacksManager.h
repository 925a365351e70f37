// Completes every login, once everybody has taken what the server said.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

namespace App {

class IRequestService;
class IServerConnection;
struct SmartfoxConnectionState;
struct ZoneLoginResponse;

class LoginCallbacksManager : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    // Runs after a delay, so it first checks that there still is a user and otherwise does
    // nothing.
    void CompleteLogin(const ZoneLoginResponse& login);

    // Subscribed to twice: at once for the stored preference, and delayed for CompleteLogin.
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IRequestService> _requestService;
    Injected<IServerConnection> _connection;
    Injected<SmartfoxConnectionState> _state;
};

}
