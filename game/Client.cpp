#include "game/Client.h"

#include "app/lobby/ILobbyManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/assets/Scenes.h"
#include "runtime/core/SceneObject.h"

using namespace Runtime;

Client::Client(const App::HostsConfig& hosts) {
    _app.emplace(hosts);
    Scenes::Load("Login");
}

Client::~Client() {
    for (SceneObject* root : Scene::Roots())
        if (Ref<SceneObject> alive = root) root->DestroyNow();
    _app.reset();
}

bool Client::IsInLobby() {
    return Services().Resolve<App::ILobbyManager>().IsLobbyScene.Value() &&
           !Services().Resolve<App::IScreenManager>().IsOpenScreen();
}

Container& Client::Services() {
    return Container::Current() ? *Container::Current() : _app->Services();
}
