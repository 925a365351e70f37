/*
 * Leads a player from Facebook's sign-in into the game. The login screen calls Login and then
 * HandleLoginScreenResponse, which starts the connection; a player in the game uses Connect, which
 * hands the token to AccountLink. Failures of Connect, from Facebook or from the link, end in one
 * popup that can start it again.
 */
#include "app/net/accounts/FacebookAuthManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"
#include "app/net/accounts/AccountPopups.h"
#include "runtime/core/Clock.h"

namespace App {

REGISTER_SERVICE(App, FacebookAuthManager, IFacebookAuthManager)

namespace {

constexpr double ReadyTimeout = 10, PopupTimeAfterConnecting = 4; // seconds

}

void FacebookAuthManager::Login(FacebookLoginHandler onSuccess, FacebookLoginHandler onFailure) {
    // Holds copies of both handlers, since the wait below can outlast this call.
    auto login = [this, onSuccess, onFailure] { _facebookService->Login(onSuccess, onFailure); };
    if (_facebookService->Ready.Value()) return login();
    const double end = Time::RealNow() + ReadyTimeout;
    // After 10 seconds the login is tried even if Facebook is not ready; the service then answers
    // through onFailure, so the caller is not left waiting.
    When(
        *this, [this, end] { return _facebookService->Ready.Value() || Time::RealNow() > end; }, login);
}

void FacebookAuthManager::HandleLoginScreenResponse(const FacebookLoginResult& response) {
    // The token decides: a response without an error still fails if there is none.
    if (_facebookService->Token().empty() || !response.Error.empty()) {
        _biManager->SendBIEvent(BiCommands::LoginFBFailed);
        return Log::Warning("no login with Facebook: {}", response.Error);
    }
    PlayerPrefsHelper::Set(PlayerPrefsKey::LoggedToFacebook, true);
    _state->SetCurrentLoginType(LoginType::Facebook);
    // Flag and login type are set first, so that they are in place when the connection logs in.
    if (!PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedIn)) _connection->Login();
}

void FacebookAuthManager::Connect() {
    _facebookService->Login(Bound(*this, [this](const FacebookLoginResult&) { OnLoginSuccess(); }),
                            Bound(*this, [this](const FacebookLoginResult&) { OnLoginFail(); }));
}

void FacebookAuthManager::OnLoginSuccess() {
    _link->Begin({.provider = AccountProvider::Facebook,
                  .token = _facebookService->Token(),
                  .onLinked = [this] { OnFacebookConnectSuccess(); },
                  .onDeclined =
                      [this] {
                          PlayerPrefsHelper::Set(PlayerPrefsKey::LoggedToFacebook, false);
                          // Without this the token would stay, and the next Connect would take the
                          // same account without asking.
                          _facebookService->Logout();
                      },
                  .onFailed = [this] { OnLoginFail(); }});
}

void FacebookAuthManager::OnFacebookConnectSuccess() {
    InnerLog(*this, "Connected to Facebook!");
    PlayerPrefsHelper::Set(PlayerPrefsKey::LoggedToFacebook, true);
    // Keeps hold of the popup that is open now. After 4 seconds just that one is hidden, if it is
    // still visible.
    Ref<Popup> waiting = _popupManager->GetPopup(); // not what the new login brings
    After(*this, PopupTimeAfterConnecting, [waiting] {
        if (waiting && waiting->IsVisible.Value()) waiting->Hide();
    });
}

void FacebookAuthManager::OnLoginFail() {
    // Shared by two callbacks: the button sets it and OnHide reads it, so the new attempt starts
    // from the hiding of this popup. Giving up leaves it false.
    auto tryAgain = std::make_shared<bool>(false);
    auto settings = std::make_shared<FbSignInIssuePopup::Settings>();
    settings->OnTryAgain = [tryAgain] { *tryAgain = true; };
    settings->OnHide = Bound(*this, [this, tryAgain] {
        if (*tryAgain) Connect();
    });
    _popupManager->ShowOnce("FbSignInIssuePopup", settings);
}

}
