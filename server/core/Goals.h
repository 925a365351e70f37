// Something to reach by spinning: what missions, challenges and their like are made of.
//
//     Goal goal = Goal::Of(request, facts["missions"][i]); // { "counts": "win", "target": 50, "minBet": 2 }
//     if (goal.Count(spin)) TellProgress(request, goal);   // in a SpinPart; then store it, whatever it said
#pragma once

#include "server/core/Game.h"

namespace Server {

struct PlayedSpin;

struct Goal {
    // "spins", "freeSpins"; the coins of "bet" and "win"; the rounds with "wins", "bigWins", "bonuses", "jackpots".
    std::string Counts;
    int64_t Target = 1, Progress = 0; // never beyond the target
    int64_t MinBet = 0;
    int64_t Machine = 0;      // 0: any
    bool CountsRound = false; // what the open round still brings

    // Data gives coins in usual bets, so that goals grow with the player. It may name a "machine" by its id.
    static Goal Of(Request& request, JsonView facts);

    bool IsReached() const { return Progress >= Target; }
    double ShareDone() const { return double(Progress) / double(Target); }
    bool Count(const PlayedSpin& spin); // true when the progress has moved
};

int64_t UsualBet(Request& request); // the one that is recommended to the player

}
