// What the server can be told to do from outside, to try things by hand and in tests:
//
//     curl localhost:PORT/control/kick -d '{}'
//     curl localhost:PORT/control/push -d '{"command": "SEND_UM_STATUS", "params": {"message": "Back soon"}}'
//
//     curl localhost:PORT/control/skip -d '{"hours": 24}'
//
// Most act on every player who is there (Game::ActForEverybodyThere). Features add their own, as they do with commands.
#pragma once

#include "server/core/Schedule.h"

namespace Server {

// What goes wrong on purpose with the next messages of the server.
struct Faults {
    struct Forced {
        std::string command, as; // what the client takes it for
        KeyValueObject answer;
    };
    std::deque<Forced> forced; // instead of the next answer to that command
    int unreadable = 0;        // so many messages arrive broken
    int twice = 0;             // so many arrive twice
    std::string bar;           // the next login is refused with these words
    int lost = 0;              // so many commands are done, and the connection drops before the answer
    std::optional<std::vector<Message>> withheld; // they wait until "calm"; the connection lives on
};

struct OrderCall {
    Game& game;
    Network& network;
    Faults& faults;
    Schedule& schedule;
    JsonView parameters;
    Json result = Json::Object();

    std::chrono::milliseconds Time() const; // "seconds"
    int Count() const;                      // "count", 1 if not told
};

class Orders {
public:
    using Handler = void (*)(OrderCall& call);
    Orders(std::initializer_list<std::pair<std::string_view, Handler>> handlers);
    static Handler Find(std::string_view name);
};

}
