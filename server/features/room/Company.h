// Simulated players, so that nobody sits alone. They spin, win and chat as data/room.json says, and make way for
// people.
//
//     curl localhost:PORT/control/company -d '{"winType": 1, "win": 250000, "chat": "Emoji_Party"}'
#pragma once

#include "server/features/room/Room.h"

namespace Server {

struct Companion {
    RoomSeat at;
    int64_t bet = 0;
    int64_t nextSpin = 0, leaves = 0;
    int64_t answers = Never; // when a greeting is returned
};

const std::vector<Companion>& CompanyIn(Game& game, int64_t machine);
bool IsCompanion(Game& game, std::string_view name);
void ArrangeCompany(Request& request); // around a player who has just sat down
void GreetCompany(Request& request);

}
