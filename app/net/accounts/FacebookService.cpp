/*
 * Wraps the device's Facebook account for the game and carries out the logout for all login types.
 * Initialize starts Facebook after a short delay and tries again until it succeeds, then sets
 * Ready. The account is not stored here: Token and GetEmail read it from the device at each call.
 */
#include "app/net/accounts/FacebookService.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "runtime/device/Accounts.h"
#include "runtime/device/Analytics.h"

namespace App {

REGISTER_SERVICE(App, FacebookService, IFacebookService)

namespace {

constexpr double StartDelay = 0.1, RestartDelay = 5; // seconds
constexpr auto Facebook = AccountProvider::Facebook;

}

void FacebookService::Initialize() {
    After(*this, StartDelay, [this] { StartFacebook(); });
}

void FacebookService::StartFacebook() {
    // Facebook may be running already, and then needs no second start.
    if (Accounts::IsReady(Facebook)) return Ready.Set(true);
    Accounts::Start(Facebook).Then(
        *this, [this](bool) { Ready.Set(true); },
        [this](const AsyncError& error) {
            Log::Warning("Facebook does not start: {}", error.what());
            // Tries again every 5 seconds without a limit; Ready stays unset meanwhile.
            After(*this, RestartDelay, [this] { StartFacebook(); });
        });
}

std::string FacebookService::Token() const {
    auto account = Accounts::Current(Facebook);
    return account ? account->token : "";
}

void FacebookService::Login(FacebookLoginHandler onSuccess, FacebookLoginHandler onFailure) {
    // Does not wait for Ready; FacebookAuthManager::Login does that for its callers.
    if (!Accounts::IsReady(Facebook)) return onFailure({});
    // A token at hand means success without a dialog.
    if (!Token().empty()) return onSuccess({});
    auto fail = [onFailure](std::string error) {
        Log::Warning("Fb Error: {}", error);
        onFailure({std::move(error)});
    };
    Accounts::SignIn(Facebook).Then(
        *this, [this, onSuccess, fail](const Account&) { Token().empty() ? fail("") : onSuccess({}); },
        [fail](const AsyncError& error) { fail(error.what()); });
}

void FacebookService::Logout() {
    if (Accounts::Current(Facebook)) Accounts::SignOut(Facebook);
}

void FacebookService::GetEmail(std::function<void(const std::string&)> onEmail) {
    auto account = Accounts::Current(Facebook);
    const std::string email = account ? account->email : "";
    // An empty address does not overwrite the one in the profile, but the callback gets it all the
    // same.
    if (!email.empty()) _profileManager->EmailAddress.Set(email);
    onEmail(email);
}

void FacebookService::LogAppEvent(const AnalyticsEvent& event) {
    // Events that come before Facebook is ready are dropped, not kept for later.
    if (Accounts::IsReady(Facebook)) Analytics::Log(event);
}

void FacebookService::RequestLogout(bool withFacebookLogout) {
    // False leaves Facebook's own sign-in alone; the stored data below is cleared either way,
    // Apple's included.
    if (withFacebookLogout) Logout();
    _connection->Logout();
    _connectionState->SetCurrentLoginType(LoginType::Guest);
    using enum PlayerPrefsKey;
    for (auto key : {FacebookToken, FacebookID, AppleId, AppleToken, AuthToken})
        PlayerPrefsHelper::Set(key, "");
    for (auto key : {LoggedToFacebook, LoggedToApple, LoggedIn})
        PlayerPrefsHelper::Set(key, false);
    // Comes last, so that listeners find the connection logged out and the preferences cleared.
    // AccountLink tells a sign-out from a merge by that.
    _connectionState->OnAccountEnded.OnNext();
}

}
