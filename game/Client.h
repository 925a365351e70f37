// The whole app, from its first picture on. The game, its tour and the journeys all start it this way.
//
// An account's end is the app's: it starts over, and whatever a service, a popup or a queue held of the player is gone
// before the next one signs in. So it does for a player who comes back from another device.
//
//     LocalServer server;
//     Client client(server.Hosts());
#pragma once

#include "app/core/config/HostsConfig.h"
#include "app/core/start/ProjectContext.h"
#include "runtime/core/Routine.h"

#include <optional>

class Client {
public:
    using OnBegin = std::function<void(Runtime::Container& services)>;
    explicit Client(const App::HostsConfig& hosts, OnBegin onBegin = nullptr); // which is called at every start
    ~Client(); // leaves nothing in the world, as if the program had ended

    // Those of the scene, which adds to the app's own.
    Runtime::Container& Services();
    bool IsInLobby(); // it stands, and no loading screen covers it

private:
    void Begin();
    void End();
    enum class Next { SamePlayer, AnotherOne };
    Runtime::Routine StartOver(Next next);

    const App::HostsConfig _hosts;
    const OnBegin _onBegin;
    std::optional<App::ProjectContext> _app;
    Runtime::Owner _whileRunning;
};
