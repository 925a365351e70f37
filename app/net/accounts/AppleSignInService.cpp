/*
 * Signs the player in with Apple, by dialog or by an account stored on the device. Login picks the
 * way: a stored id is only checked, while a missing one opens the dialog. A new account then
 * either logs in directly or goes through AccountLink, if a player is logged in already. Remember
 * and Forget keep the stored preferences and the session model's token in step.
 */
#include "app/net/accounts/AppleSignInService.h"

#include "app/core/log/InnerLog.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, AppleSignInService)

using enum PlayerPrefsKey;

void AppleSignInService::Login() {
    auto onError = [this](const AsyncError& error) { OnSignInFailed(error.what()); };
    // The id decides, not the LoggedToApple flag. Forget empties it, so the next Login opens the
    // dialog again.
    if (auto id = PlayerPrefsHelper::Get<std::string>(AppleId); !id.empty())
        Accounts::IsSignedIn(AccountProvider::Apple, id)
            .Then(*this, Bound(*this, &AppleSignInService::OnCredentialState), onError);
    else
        Accounts::SignIn(AccountProvider::Apple).Then(*this, Bound(*this, &AppleSignInService::OnFirstSignIn), onError);
}

// An account that is being linked is stored once the server has agreed: no login may send it before.
void AppleSignInService::OnFirstSignIn(const Account& account) {
    if (account.id.empty()) return OnSignInFailed("it names no user");
    if (!_state->IsLoggedIn()) {
        // The token must be in the session model before the login starts.
        Remember(account);
        _state->SetCurrentLoginType(LoginType::Apple);
        // With LoggedIn set, the account is remembered but no login starts from here.
        if (!PlayerPrefsHelper::Get<bool>(LoggedIn)) _connection->Login();
        return;
    }
    _link->Begin({.provider = AccountProvider::Apple,
                  .token = account.token,
                  .onLinked =
                      [this, account] {
                          InnerLog(*this, "Connected to Apple!");
                          // AccountLink calls this before it logs in anew, so that login finds the
                          // new token.
                          Remember(account);
                          _activePopup->HideActivePopup();
                      },
                  .onDeclined = [this] { Forget(); },
                  .onFailed = [this] { TellOfFailure(); }});
}

void AppleSignInService::OnCredentialState(bool isSignedIn) {
    auto token = PlayerPrefsHelper::Get<std::string>(AppleToken);
    // An id without a token is of no use for a login and counts as signed out. Forgetting both
    // lets the next try start with the dialog.
    if (!isSignedIn || token.empty()) {
        Forget();
        return OnSignInFailed("the account is no longer signed in on this device");
    }
    // The check brings only a yes or no, so token and name come from what Remember stored.
    _sessionModel->AppleToken = std::move(token);
    _sessionModel->AppleCustomerName = PlayerPrefsHelper::Get<std::string>(AppleUserName);
    _state->SetCurrentLoginType(LoginType::Apple);
    _connection->Login();
}

void AppleSignInService::OnSignInFailed(std::string_view reason) {
    Log::Warning("no login with Apple: {}", reason);
    _biManager->SendBIEvent(BiCommands::LoginAppleFailed);
    // A link that fails shows this message too, but sends no event and does not raise OnFail.
    TellOfFailure();
    OnFail.OnNext();
}

void AppleSignInService::Remember(const Account& account) {
    PlayerPrefsHelper::Set(LoggedToApple, true);
    PlayerPrefsHelper::Set(AppleId, account.id);
    PlayerPrefsHelper::Set(AppleToken, account.token);
    _sessionModel->AppleToken = account.token;
    // Leaving here keeps the name stored at an earlier sign-in instead of wiping it.
    if (account.name.empty()) return; // Apple tells it the very first time only
    PlayerPrefsHelper::Set(AppleUserName, account.name);
    _sessionModel->AppleCustomerName = account.name;
}

void AppleSignInService::Forget() {
    _sessionModel->AppleToken.clear();
    PlayerPrefsHelper::Set(LoggedToApple, false);
    for (auto key : {AppleToken, AppleId, AppleUserName})
        PlayerPrefsHelper::Set(key, "");
}

void AppleSignInService::TellOfFailure() {
    _popupManager->ShowOops("We couldn't sign you in with Apple. Please try again.");
}

}
