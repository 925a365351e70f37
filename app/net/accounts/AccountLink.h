// Links an account of a provider to the player who is playing: asks the server whether it belongs to a player already,
// lets the player decide on merging if so, signs up, and logs in anew with it.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/device/Accounts.h"
#include "runtime/streams/Container.h"

namespace App {

class IPopupManager;
class IRequestService;
class SmartFoxServerConnection;
struct ISessionSettingsDataManager;
struct ProviderCheckResponse;
struct ProviderSignUpResponse;
struct SessionModel;
struct SmartfoxConnectionState;

class AccountLink : public Owner {
public:
    // One link at a time: one that is under way ends without a word.
    struct Flow {
        AccountProvider provider;
        std::string token;
        std::function<void()> onLinked; // before the new login
        std::function<void()> onFailed;
    };
    void Begin(Flow flow);
    void SignUp();       // the player agrees to merge
    void ClearSession(); // or goes back

private:
    void AwaitAnswer();
    void OnProviderCheck(const ProviderCheckResponse& response);
    void OnSignUpResponse(const ProviderSignUpResponse& response);
    void UpdateProfile(AccountProvider provider);
    void Fail();

    std::optional<Flow> _flow;
    Owner _sessionDisposables; // what the flow waits for
    TimerHandle _timeout;
    Injected<IResponseService<ProviderCheckResponse>> _checkResponses;
    Injected<IResponseService<ProviderSignUpResponse>> _signUpResponses;
    Injected<IRequestService> _requestService;
    Injected<IPopupManager> _popupManager;
    Injected<ISessionSettingsDataManager> _sessionSettings;
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<SessionModel> _sessionModel;
};

}
