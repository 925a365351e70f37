// How a player comes to play with an Apple account.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Subject.h"

namespace Runtime {
struct Account;
}

namespace App {

class AccountLink;
class IActivePopup;
class IBIManager;
class IPopupManager;
class SmartFoxServerConnection;
struct SessionModel;
struct SmartfoxConnectionState;

class AppleSignInService : public Owner {
public:
    // Apple's own dialog, the first time. Then a player who is playing is linked to the account, with all its popups;
    // any other one is logged in with it.
    void Login();
    void Forget(); // all that the device knows of the account

    Subject<> OnFail; // Apple has signed nobody in; the player is told so

private:
    void OnFirstSignIn(const Account& account);
    void OnSignedInBefore();
    void OnSignInFailed(std::string_view reason);
    void OnAppleConnectSuccess();
    void ShowOopsPopup();

    Injected<AccountLink> _link;
    Injected<IBIManager> _biManager;
    Injected<IPopupManager> _popupManager;
    Injected<IActivePopup> _activePopup;
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<SessionModel> _sessionModel;
};

}
