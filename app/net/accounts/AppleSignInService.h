// How a player comes to play with an Apple account.
#pragma once

#include "app/core/session/SessionModel.h"
#include "app/net/accounts/AccountLink.h"
#include "app/net/analytics/IBIManager.h"

namespace App {

class AppleSignInService : public Owner {
public:
    // Apple's own dialog, the first time. Then a player who is playing is linked to the account, with all its popups;
    // any other one is logged in with it.
    void Login();

    Subject<> OnFail; // Apple has signed nobody in; the player is told so

private:
    void OnFirstSignIn(const Account& account);
    void OnCredentialState(bool isSignedIn);
    void OnSignInFailed(std::string_view reason);
    void Remember(const Account& account);
    void Forget();
    void TellOfFailure();

    Injected<AccountLink> _link;
    Injected<IBIManager> _biManager;
    Injected<IPopupManager> _popupManager;
    Injected<IActivePopup> _activePopup;
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _state;
    Injected<SessionModel> _sessionModel;
};

}
