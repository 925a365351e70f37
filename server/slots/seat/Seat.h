// What the server keeps of one player at one machine, from spin to spin and over restarts.
#pragma once

#include "server/core/Player.h"
#include "server/slots/round/SlotResult.h"

namespace Server {

// One answer of a round, ready to be sent.
struct RoundPart {
    std::string Result; // for the client's slot engine, as JSON
    int64_t Win = 0;
    int FreeSpins = 0;
    bool HasBonus = false;
    bool IsHeld = false;     // with it, the round's win waits until the player collects it
    bool HasSummary = false; // of a wheel, of picks or of respins
    std::string Jackpot;     // the greatest one won
    int64_t JackpotWin = 0;
};

// A round from its paid spin until its win is paid: all at once, when the last answer has left or, after free spins,
// when the player collects it. One with a summary stays, paid, until the player has closed that.
struct OpenRound {
    int64_t Bet = 0;
    std::vector<RoundPart> Left; // in their order, or the options of a choice
    bool IsChoice = false;
    int Choice = 0;                // from 1
    std::vector<std::string> Told; // the answers that have left
    int64_t Win = 0;               // of those, until it is paid
    bool IsHeld = false;

    static OpenRound Of(const Slots::Round& round);
};

struct Seat {
    Slots::MachineState State;
    std::optional<OpenRound> Round;

    static Seat Of(const Player& player, std::string_view machine);
    void Store(Player& player, std::string_view machine) const;
    bool Waits() const { return Round && !Round->Left.empty(); } // for the client to ask on
    void PayRound(Player& player);
    static void EndAllRounds(Player& player); // paid unseen
};

}
