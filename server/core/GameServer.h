// The local game server: it answers the client on this machine, over the same wire as a server far away.
//
//     Server::GameServer server({.database = "players.db"});
//     client.Connect("127.0.0.1", server.Port());
//
// What it is ordered to do from outside stands in Orders.h: POST /control/ORDER with its parameters as JSON, or
// Order().
#pragma once

#include "runtime/data/Json.h"
#include "server/core/Settings.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Server {

using namespace Runtime;

class GameServer {
public:
    explicit GameServer(Settings settings = {}); // throws when the port is taken or its data is broken
    ~GameServer();

    int Port() const;
    std::string Address() const;
    // Any thread. Throws what the order cannot do.
    Json Order(std::string_view name, JsonView parameters = {});
    // Any thread. Runs the jobs that are due, and returns when all that the server has to say, kicks and drops too,
    // lies in the clients' queues, stalled ones aside. With nothing due or under way it costs one look at the clock.
    void Settle();
    // Any thread. How far its time is ahead of the computer's clock: by the order "skip", or since that was set back.
    int64_t SkippedSeconds() const;

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

}
