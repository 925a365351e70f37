// The slot machines: what the server says when one is opened, and what its rounds pay.
#pragma once

#include "server/core/Game.h"
#include "server/slots/SlotMachine.h"

namespace Server {

struct Machine {
    int64_t id = 0, level = 1;
    std::string name;
    std::string definition; // JSON, from the machine's own file
    std::shared_ptr<const SlotMachine> slot;
};
const Machine* FindMachine(Game& game, int64_t id); // none unless it has a tile, a definition and a bundle

// A paid spin, booked already. What its free spins and bonus games win is part of it; where that depends on a choice of
// the player, it comes later as a spin of its own, with a bet of 0.
struct PlayedSpin {
    const Machine& machine;
    int64_t bet = 0, win = 0;
    int winType = 0;   // none, small, medium, big, mega, legendary
    int freeSpins = 0; // played in it
    bool hasBonus = false, hasJackpot = false;
};
// What a feature adds to the answer to a spin, or pushes right after it.
using SpinPart = Part<struct AtSpin, Request&, const PlayedSpin&, KeyValueObject&>;

// One paid spin with every further game that it leads to.
struct Round {
    std::string result; // for the client's slot engine, as JSON
    int64_t win = 0;
    bool isHeld = false; // until the player collects it
    int freeSpins = 0;
};

// Plays rounds by chance, unless it was told how the next ones end.
class RoundPlayer {
public:
    using Next = std::function<Round(const Machine& machine, int64_t bet)>;
    std::optional<Round> Play(Game& game, const Machine& machine, int64_t bet); // none: it has no rounds
    void Force(Next next) { _forced.push_back(std::move(next)); }

private:
    std::deque<Next> _forced;
};

KeyValueObject OpenMachine(Request& request, const Machine& machine); // its part of the answer to JOIN_ROOM

}
