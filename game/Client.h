// The whole app, from its first picture on. The game, its tour and the journeys all start it this way.
//
//     LocalServer server;
//     Client client(server.Hosts());
#pragma once

#include "app/core/config/HostsConfig.h"
#include "app/core/start/ProjectContext.h"

#include <optional>

class Client {
public:
    explicit Client(const App::HostsConfig& hosts);
    ~Client(); // leaves nothing in the world, as if the program had ended

    // Those of the scene, which adds to the app's own.
    Runtime::Container& Services();
    bool IsInLobby(); // it stands, and no loading screen covers it

private:
    std::optional<App::ProjectContext> _app;
};
