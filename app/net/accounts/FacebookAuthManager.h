/*
 * Declares the Facebook side of signing in: the service supplies the token, AccountLink does the
 * linking, and the connection logs in.
 */
#pragma once

#include "app/net/accounts/AccountLink.h"
#include "app/net/accounts/IFacebookAuthManager.h"
#include "app/net/analytics/IBIManager.h"

namespace App {

class FacebookAuthManager : public IFacebookAuthManager, public Owner {
public:
    void Login(FacebookLoginHandler onSuccess, FacebookLoginHandler onFailure) override;
    /* Expects Login to have run, as it reads the token from the service. */
    void HandleLoginScreenResponse(const FacebookLoginResult& response) override;
    void Connect() override;

private:
    void OnLoginSuccess();
    void OnFacebookConnectSuccess();
    /* Serves a failed sign-in and a failed link alike. */
    void OnLoginFail();

    Injected<IFacebookService> _facebookService;
    Injected<AccountLink> _link;
    Injected<IBIManager> _biManager;
    Injected<IPopupManager> _popupManager;
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _state;
};

}
