/*
 * Loads the lobby scene once its download is marked and the player is logged in, in whichever
 * order these come. MarkEvent starts the routine, which tries until an attempt succeeds and
 * publishes each attempt's handle.
 */
#include "app/net/login/StartupValidationService.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, StartupValidationService, IStartupValidationService)

namespace {

constexpr std::string_view LobbyScene = "MainLobby";
constexpr double FirstWait = 1, LongestWait = 8; // seconds between attempts

bool IsLoginScene(std::string_view name) {
    return name.find("Login") != name.npos;
}

}

void StartupValidationService::Initialize() {
    _state->LoginState.WhereEquals(LoginState::LoggedIn).Subscribe(*this, [this] { MarkEvent(Event::Smartfox); });
}

void StartupValidationService::MarkEvent(Event event) {
    if (event == Event::LobbyReady) _isLobbyDownloaded = true;
    // The login is read from the state and not remembered, so a download that ends while logged
    // out waits for the next login.
    if (!_isLobbyDownloaded || !_state->IsLoggedIn()) return;
    if (_loading.IsRunning() || _lobbyLoadingHandle.Value().IsValid()) return; // a reconnection
    _loading = StartRoutine(*this, LoadLobby());
}

Routine StartupValidationService::LoadLobby() {
    // The waits run 1, 2, 4, 8 and then stay at 8.
    for (double wait = FirstWait;; wait = std::min(wait * 2, LongestWait)) {
        try {
            co_await TryToLoadLobby();
            co_return;
        } catch (const std::exception& error) {
            Log::Error("the lobby cannot be loaded: {}", error.what());
        }
        // Outside the handler, since C++ allows no co_await inside a catch block.
        co_await RealSeconds(wait);
    }
}

Routine StartupValidationService::TryToLoadLobby() {
    const SceneLoad lobby =
        co_await _addressablesManager->LoadSceneHandle(LobbyScene, !IsLoginScene(Scenes::ActiveName()));
    // Published before the load ends, so that its progress can be followed.
    _lobbyLoadingHandle.Set(lobby);
    co_await Until([lobby] { return lobby.IsLoaded() || lobby.Done().IsDone(); });
    _sessionModel->IsLobbyLoaded = lobby.IsLoaded();
    co_await lobby.Done();
}

}
