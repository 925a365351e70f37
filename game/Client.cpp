/*
 * Builds the app's services, tears them down and builds them anew within one running process.
 * Begin and End are the two halves: the constructor and the destructor use one each, and StartOver
 * runs both in the middle of a scene change. The services live and die with _app, so whatever has
 * to outlast a restart is read before End and handed over after Begin.
 */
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

// What _whileRunning owns ends first, so that no waiting StartOver goes on while the world is
// being emptied.
Client::~Client() {
    _whileRunning.EndOwned();
    End();
}

void Client::Begin() {
    _app.emplace(_hosts);
    auto& state = _app->Services().Resolve<App::SmartfoxConnectionState>();
    // First lets one signal through for each start; the next Begin subscribes again, to the state
    // object of the new services.
    state.OnAccountEnded.First().Subscribe(_whileRunning,
                                           [this] { StartRoutine(_whileRunning, StartOver(Next::AnotherOne)); });
    state.OnTakenBack.First().Subscribe(_whileRunning,
                                        [this] { StartRoutine(_whileRunning, StartOver(Next::SamePlayer)); });
    if (_onBegin) _onBegin(_app->Services());
}

void Client::End() {
    const auto roots = Scene::Roots();
    // Goes through a copy, since destroying a root may change the scene's own list.
    for (const Ref<SceneObject>& root : std::vector<Ref<SceneObject>>(roots.begin(), roots.end())) {
        const World::CallScope scope;
        if (root) root->DestroyNow(); // another one's end may have taken it along
    }
    // The services go after the scene objects, which may still need them while they end.
    _app.reset();
}

// The old scene stays until the new one is there, so that the screen is never empty.
Routine Client::StartOver(Next next) {
    const SceneLoad login = Scenes::Load("Login", SceneMode::Single, false);
    co_await Until([login] { return login.IsLoaded(); });
    login.Activate(); // in the next frame, right after this has gone on
    co_await NextFrame();
    // This reference points into _app and dangles after End, so both values are copied out now.
    const auto& before = _app->Services().Resolve<App::SmartFoxServerConnection>();
    const bool isSignedOut = before.IsSignedOut();
    const int64_t player = before.SupportId();
    End();
    // Done between End and Begin, so that the new services start without the last account's
    // settings.
    if (next == Next::AnotherOne) Settings::OfAccount().DeleteAll();
    Begin();
    auto& connection = _app->Services().Resolve<App::SmartFoxServerConnection>();
    if (next == Next::SamePlayer) connection.Expect(player);
    if (isSignedOut)
        connection.Logout(); // the player chooses who plays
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
