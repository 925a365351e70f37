/*
 * Finishes a login in two steps: the LoggedIn preference is stored as soon as the response comes,
 * and CompleteLogin follows after a frame delay, so that other listeners have handled the response
 * by then.
 */
#include "app/net/connection/LoginCallbacksManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"

namespace App {

REGISTER_SERVICE(App, LoginCallbacksManager)

void LoginCallbacksManager::Initialize() {
    _loginResponses->OnReceived().Subscribe(*this, [this] {
        PlayerPrefsHelper::Set(PlayerPrefsKey::LoggedIn, true);
        InnerLog(*this, "Logged in"); // not the device's id: it signs a guest in
    });
    _loginResponses->OnReceived().DelayFrames().Subscribe(*this, &LoginCallbacksManager::CompleteLogin);
}

void LoginCallbacksManager::CompleteLogin(const ZoneLoginResponse& login) {
    // A connection lost during the delay has set the id to 0; going on would announce LoggedIn
    // without a session.
    if (_connection->UserId() == 0) return; // lost again: the next login will be complete
    _requestService->GetDailyAndGoldRush();
    _requestService->GetChaserBonus();
    if (!login.SkipLobbyIntoMachine && login.RoomData)
        Log::Info("STILL IN THE ROOM by server! (Room: {}", login.RoomData->Id);
    // This releases whatever waits for the login, such as BIManager's queue.
    _state->LoginState.Set(LoginState::LoggedIn);
    _requestService->GetProfileData();
}

}
