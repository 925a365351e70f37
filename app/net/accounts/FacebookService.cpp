#include "app/net/accounts/FacebookService.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/core/session/SessionModel.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "runtime/assets/Scenes.h"
#include "runtime/device/Accounts.h"

namespace App {

void FacebookService::Initialize() {
    Accounts::Start(AccountProvider::Facebook);
}

std::string FacebookService::Token() const {
    auto account = Accounts::Current(AccountProvider::Facebook);
    return account ? account->token : "";
}

void FacebookService::RequestLogout(bool withFacebookLogout) {
    if (withFacebookLogout && Accounts::Current(AccountProvider::Facebook))
        Accounts::SignOut(AccountProvider::Facebook);
    _connection->Logout();
    _connectionState->SetCurrentLoginType(LoginType::Guest);
    using enum PlayerPrefsKey;
    for (auto key : {FacebookToken, FacebookID, AppleId, AppleToken})
        PlayerPrefsHelper::Set(key, "");
    for (auto key : {LoggedToFacebook, LoggedToApple, LoggedIn})
        PlayerPrefsHelper::Set(key, false);
    _sessionModel->AppleToken.clear(); // or the next login would send it
    _sessionModel->IsLobbyLoaded = false;
    Scenes::Load("Login");
}

}
