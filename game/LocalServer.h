// The game server of this run: inside the game, for as long as this lives, unless the player has named another one.
//
//     LocalServer server(options.server);
//     App::ProjectContext app(server.Hosts());
#pragma once

#include "app/core/config/HostsConfig.h"
#include "server/core/GameServer.h"

#include <optional>
#include <string_view>

class LocalServer {
public:
    // "game.example" or "localhost:8470": that server, instead of one inside.
    explicit LocalServer(std::string_view otherServer = {}, Server::Settings settings = Settings());

    const App::HostsConfig& Hosts() const { return _hosts; }
    Server::GameServer* Inside() { return _server ? &*_server : nullptr; }

    // Players stay known on this computer, and answers take as long as those from far away.
    static Server::Settings Settings();

private:
    std::optional<Server::GameServer> _server;
    App::HostsConfig _hosts;
};
