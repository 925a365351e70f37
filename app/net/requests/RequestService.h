// Sends requests over the connection, and holds them back while an account is being linked. What the player wrote,
// switched or put away is sent again after the next login when the connection may not have carried it; what the player
// collects while there is none goes out with that login, once.
#pragma once

#include "app/net/requests/AnswerWait.h"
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
    bool IsUnheard(std::string_view command, std::string_view parameter) const override;
    void SendPublicMessage(std::string_view message); // to everybody in the room

private:
    struct Held {
        std::string command;
        KeyValueObject parameters;
        bool operator==(const Held&) const = default;
    };
    void Send(std::string_view command, KeyValueObject parameters);
    void OnSignUp(const ProviderSignUpResponse& response);
    void Block();
    void Release();
    void KeepUntilHeard(std::string_view command, const KeyValueObject& parameters);
    void HoldCollect(Held collect);
    void ForgetHeard(std::string_view answered);
    void RepeatUnheard();

    std::deque<Held> _held, _unheard;
    AnswerWait _hearing;
    AnswerWait _signingUp; // nothing is sent meanwhile
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _state;
    Injected<ISessionSettingsDataManager> _sessionSettings;
    Injected<IResponseService<ProviderSignUpResponse>> _signUpResponses;
    Injected<ICrmManager> _crmManager;
};

}
