// The slot machines: what the server says when one is opened, and what its rounds pay.
#pragma once

#include "server/Game.h"

namespace Server {

struct Machine {
    int64_t id = 0, level = 1;
    std::string name;
    std::string definition; // JSON, from the machine's own file; empty when it has none
};
const Machine* FindMachine(Game& game, int64_t id);

// One paid spin with every further game that it leads to.
struct Round {
    std::string result; // for the client's slot engine, as JSON
    int64_t win = 0;
    bool isHeld = false; // until the player collects it
};

// Plays rounds from a machine's definition.
class RoundPlayer {
public:
    std::optional<Round> Play(const Machine& machine, int64_t bet, int choice); // none: it has no rounds
    void Force(Round next) { _forced.push_back(std::move(next)); }

private:
    std::deque<Round> _forced;
};

KeyValueObject OpenMachine(Request& request, const Machine& machine); // its part of the answer to JOIN_ROOM

}
