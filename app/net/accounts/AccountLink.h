// Links an account of a provider to the player who is playing: asks the server whether it belongs to a player already,
// lets the player decide on merging if so, signs up, and logs in anew with it.
#pragma once

#include "app/machine/ISlotMachineManager.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/models/AccountResponses.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/device/Accounts.h"

namespace App {

class AccountLink : public Owner {
public:
    // It ends in exactly one of these, unless another one begins.
    struct Flow {
        AccountProvider provider;
        std::string token;
        std::function<void()> onLinked;   // stores the account; the new login follows
        std::function<void()> onDeclined; // the player goes back, or it is somebody's already
        std::function<void()> onFailed;   // refused, unanswered, or the connection is lost
    };
    void Begin(Flow flow);

    // The player's word on merging.
    void SignUp();
    void GoBack();

private:
    void OnProviderCheck(const ProviderCheckResponse& response);
    void OnSignUpResponse(const ProviderSignUpResponse& response);
    void OnSignUpInDoubt();
    void UpdateProfile();
    void StoreAccount();
    void LoginAnew();
    void OnAlreadyAssigned();
    void Fail();
    Flow ClearSession();
    bool IsFacebook() const { return _flow->provider == AccountProvider::Facebook; }

    std::optional<Flow> _flow;
    bool _hasAskedTwice = false;
    Owner _sessionDisposables; // end with the flow
    AnswerWait _answer;
    Injected<IResponseService<ProviderCheckResponse>> _checkResponses;
    Injected<IResponseService<ProviderSignUpResponse>> _signUpResponses;
    Injected<IRequestService> _requestService;
    Injected<IPopupManager> _popupManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ISessionSettingsDataManager> _sessionSettings;
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _state;
};

}
