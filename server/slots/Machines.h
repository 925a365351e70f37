// The slot machines that players can sit down at, and what features hear of their spins.
#pragma once

#include "server/core/Game.h"

namespace Server {

namespace Slots {
class SlotMachine;
}

struct Machine {
    int64_t id = 0, level = 1;
    std::string name;
    std::string definition; // JSON, from the machine's own file

    const Slots::SlotMachine& Slot() const; // read when it is first played
    mutable std::shared_ptr<const Slots::SlotMachine> slot;
};
const Machine* FindMachine(Game& game, int64_t id); // none unless it has a tile, a definition and a bundle

KeyValueObject OpenMachine(Request& request, const Machine& machine); // its part of the answer to JOIN_ROOM

// A paid spin, booked already. What its free spins and bonus games win is part of it; what the client has to ask for (a
// chosen bonus, each endless free spin) comes later as a spin of its own, with a bet of 0.
struct PlayedSpin {
    const Machine& machine;
    int64_t bet = 0, win = 0;
    int winType = 0;   // of the round so far: none, small, medium, big, mega, legendary
    int freeSpins = 0; // played in it
    bool hasBonus = false, hasJackpot = false;
};
// What a feature adds to the answer to a spin, or pushes right after it.
using SpinPart = Part<struct AtSpin, Request&, const PlayedSpin&, KeyValueObject&>;

}
