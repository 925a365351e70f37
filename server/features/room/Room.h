// The room of a machine: who plays there sees the others.
#pragma once

#include "server/slots/Machines.h"

namespace Server {

// What a feature adds to the answer to JOIN_ROOM, or pushes right after it.
using JoinPart = Part<struct AtJoin, Request&, const Machine&, KeyValueObject&>;

enum class Moved { In, Out };

struct RoomSeat {
    int seat = 0; // from 1: to a client, 0 is a free one
    std::string name;
    int avatar = 0;

    KeyValueObject Told(bool isMe) const;   // in ROOM_STATUS
    KeyValueObject Move(Moved moved) const; // as ENTER_EXIT
};

int FreeSeat(Game& game, int64_t machine);
void StandUp(Request& request); // tells the others

}
