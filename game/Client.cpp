#include "game/Client.h"

#include "app/core/session/SessionModel.h"
#include "app/lobby/ILobbyManager.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/assets/Scenes.h"
#include "runtime/core/SceneObject.h"
#include "runtime/core/World.h"
#include "runtime/data/Settings.h"

using namespace Runtime;

Client::Client(const App::HostsConfig& hosts, OnBegin onBegin) : _hosts(hosts), _onBegin(std::move(onBegin)) {
    Begin();
    Scenes::Load("Login");
}

Client::~Client() {
    _whileRunning.EndOwned();
    End();
}

void Client::Begin() {
    _app.emplace(_hosts);
    _app->Services().Resolve<App::SmartfoxConnectionState>().OnAccountEnded.First().Subscribe(
        _whileRunning, [this] { StartRoutine(_whileRunning, LeaveAccount()); });
    if (_onBegin) _onBegin(_app->Services());
}

void Client::End() {
    const auto roots = Scene::Roots();
    for (const Ref<SceneObject>& root : std::vector<Ref<SceneObject>>(roots.begin(), roots.end())) {
        const World::CallScope scope;
        if (root) root->DestroyNow(); // another one's end may have taken it along
    }
    _app.reset();
}

// The old scene stays until the new one is there, so that the screen is never empty.
Routine Client::LeaveAccount() {
    const SceneLoad login = Scenes::Load("Login", SceneMode::Single, false);
    co_await Until([login] { return login.IsLoaded(); });
    login.Activate(); // in the next frame, right after this has gone on
    co_await NextFrame();
    StartOver();
}

void Client::StartOver() {
    const bool isSignedOut = _app->Services().Resolve<App::SmartFoxServerConnection>().IsSignedOut();
    End();
    Settings::OfAccount().DeleteAll();
    Begin();
    if (isSignedOut)
        _app->Services().Resolve<App::SmartFoxServerConnection>().Logout(); // the player chooses who plays
    else
        _app->Services().Resolve<App::SessionModel>().IsMerging = true;
}

bool Client::IsInLobby() {
    return Services().Resolve<App::ILobbyManager>().IsLobbyScene.Value() &&
           !Services().Resolve<App::IScreenManager>().IsOpenScreen();
}

Container& Client::Services() {
    return Container::Current() ? *Container::Current() : _app->Services();
}
