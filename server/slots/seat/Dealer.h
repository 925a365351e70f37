// Plays rounds by chance, unless it was ordered how the next ones end.
#pragma once

#include "server/slots/Machines.h"
#include "server/slots/seat/Seat.h"

namespace Server {

// None when the order cannot be met, which is logged. While a spell rules it out, it waits for the spell's end.
std::optional<OpenRound> DealRound(Game& game, const Machine& machine, int64_t bet, Slots::MachineState& state);

void OrderNextRound(Game& game, std::string_view kind); // before those that are ordered already

int WinType(Game& game, int64_t bet, int64_t win); // from none to legendary, by what it pays for each coin bet

}
