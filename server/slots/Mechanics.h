// All that machines can do. Each mechanic looks whether a mode's definition asks for it, and then adds its steps.
// docs/machines-server.md tells their keys.
#pragma once

#include "server/slots/round/Spin.h"

namespace Server::Slots {

using Mechanic = void(Mode& mode);

Mechanic AddReels, AddBigSymbols, AddMysterySymbols, AddAnticipation;
Mechanic AddStickyWilds, AddRoamingWilds, AddSpell, AddExpandingWilds, AddExplodingWilds, AddRandomWilds;
Mechanic AddScatters, AddLines, AddWays, AddFilledReels, AddPatterns, AddMeters, AddJackpots, AddBigWinAnimation;
Mechanic AddHoldAndSpin, AddFreeSpins, AddWheel, AddPickem;

inline constexpr Mechanic* SlotMechanics[] = {AddReels,        AddBigSymbols,      AddMysterySymbols, AddStickyWilds,
                                              AddRoamingWilds, AddSpell,           AddExpandingWilds, AddExplodingWilds,
                                              AddRandomWilds,  AddScatters,        AddLines,          AddWays,
                                              AddFilledReels,  AddPatterns,        AddHoldAndSpin,    AddMeters,
                                              AddJackpots,     AddBigWinAnimation, AddAnticipation,   AddFreeSpins};

// What several of them share.
void NoteLength(Spin& spin, WinResult& win, std::size_t reels); // five or six of a kind
void OfferLengths(Mode& mode);
std::string JackpotKind(const Mode& mode, std::string_view id); // throws unless the machine has it
void WinJackpot(Spin& spin, std::string_view id);
void TellJackpots(JsonView global, const MachineState& state, std::vector<JackpotEvent>& events); // those not yet told
void PlayChoice(Play& play, const BonusPrize& prize);

}
