// Sends requests over the connection, and holds them back while an account is being linked.
#pragma once

#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

#include <deque>

namespace App {

class SmartFoxServerConnection;
class ICrmManager;
struct ISessionSettingsDataManager;
struct ProviderSignUpResponse;
struct SmartfoxConnectionState;

class RequestService : public IRequestService, public IInitializable, public Owner {
public:
    void Initialize() override;
    void SendExtensionRequest(std::string_view command, KeyValueObject parameters = {}) override;
    void SendPublicMessage(std::string_view message); // to everybody in the room

private:
    void Send(std::string_view command, KeyValueObject parameters);
    void OnSignUp(const ProviderSignUpResponse& response);
    void Release();

    struct Held {
        std::string command;
        KeyValueObject parameters;
    };
    bool _blockRequests = false;
    std::deque<Held> _held;
    TimerHandle _signUpTimeout;
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _state;
    Injected<ISessionSettingsDataManager> _sessionSettings;
    Injected<IResponseService<ProviderSignUpResponse>> _signUpResponses;
    Injected<ICrmManager> _crmManager;
};

}
