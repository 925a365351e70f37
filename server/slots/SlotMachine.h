// A slot machine's rounds, played from its definition: the file that also tells the client what the machine looks like.
// Only the server knows "pays", a prize's coins for each coin on a line, or for each coin of the bet when its symbols
// win wherever they are.
#pragma once

#include "runtime/data/Json.h"

#include <array>
#include <map>
#include <random>
#include <string>
#include <vector>

namespace Server {

using namespace Runtime;
using Dice = std::mt19937_64;

struct SlotWin {
    int line = 0; // counted from 1; 0: its symbols win wherever they are
    char symbol = 0;
    int reels = 0; // how many, from the left
    int64_t coins = 0;
};

// One game of a round: the paid spin, or a free one.
struct SlotGame {
    std::string mode;
    std::vector<std::string> reels; // each from top to bottom, with the symbol above its window first
    std::vector<SlotWin> wins;
    int64_t coins = 0;
    int freeSpins = 0; // won here
};
using SlotRound = std::vector<SlotGame>;
int64_t CoinsOf(const SlotRound& round);

class SlotMachine {
public:
    explicit SlotMachine(JsonView definition); // throws when rounds cannot be played from it

    SlotRound Play(int64_t bet, Dice& dice) const;
    // Plays until a round is of this kind: "lose", "win", "free_spins", "retrigger" (free spins during free spins) or
    // "anticipation" (the last reels could have brought free spins). A win comes without free spins and pays at least
    // `least` and less than `most` coins.
    SlotRound PlayKind(std::string_view kind, int64_t bet, Dice& dice, int64_t least = 1,
                       int64_t most = INT64_MAX) const;

    Json Result(const SlotRound& round, int64_t bet) const; // as the client's slot engine reads it

private:
    struct Prize {
        int64_t pays = 0;
        int freeSpins = 0;
    };
    struct Mode {
        std::vector<std::string> strips;
        std::vector<int64_t> heights; // of the windows
        std::vector<int64_t> stopTimes;
        std::vector<int64_t> anticipationTimes; // how much later a reel stops that may bring free spins
    };

    const Prize& PrizeOf(char symbol, int reels) const;
    bool IsWild(char symbol) const;
    bool Matches(char shown, char symbol) const;
    SlotGame PlayGame(const std::string& mode, int64_t bet, Dice& dice, char favoured = 0) const;
    SlotRound PlayRound(int64_t bet, Dice& dice, char favoured) const;
    SlotWin LineWin(const SlotGame& game, int line, int64_t bet) const;
    bool IsOfKind(const SlotRound& round, std::string_view kind, int64_t least, int64_t most) const;
    std::string AnticipatingReels(const SlotGame& game) const;
    bool Marks(const SlotGame& game, const SlotWin& win, std::size_t reel, std::size_t row) const;
    Json GameResult(const SlotGame& game) const;
    Json WinResult(const SlotGame& game, const SlotWin& win, int64_t before) const;

    std::map<std::string, Mode> _modes;
    std::vector<std::vector<int>> _lines; // the row of each reel, from 0
    std::map<char, std::string> _wilds;   // what each stands for
    std::array<std::vector<Prize>, 128> _prizes;
    char _scatter = 0;
    int _scattersForFreeSpins = 0;
    std::string _freeSpinsMode;
};

}
