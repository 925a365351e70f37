// The local game server: it answers the client on this machine, over the same wire as a server far away.
//
//     Server::GameServer server({.database = "players.db"});
//     client.Connect("127.0.0.1", server.Port());
//
// What it is ordered to do from outside stands in Orders.h: POST /control/ORDER with its parameters as JSON, or
// Order().
#pragma once

#include "runtime/data/Json.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Server {

using namespace Runtime;

struct Settings {
    int port = 0;                     // 0: any free one
    std::string database;             // a file; empty: players are forgotten at the end
    std::string data = "server/data"; // its lobbies, economy and texts
    std::string bundles = "build/content";
    int fastestAnswer = 0, slowestAnswer = 0; // milliseconds
    uint64_t seed = 0;                        // of every chance; 0: another one each time
};

class GameServer {
public:
    explicit GameServer(Settings settings = {}); // throws when the port is taken or its data is broken
    ~GameServer();

    int Port() const;
    std::string Address() const;
    // Any thread. Throws what the order cannot do.
    Json Order(std::string_view name, JsonView parameters = {});

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

}
