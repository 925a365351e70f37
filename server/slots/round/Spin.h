// A round and one of its spins while they are played: what the mechanics work on.
#pragma once

#include "server/slots/round/Mode.h"

#include <map>
#include <random>
#include <span>

namespace Server::Slots {

using Dice = std::mt19937_64;
using Modes = std::map<std::string, Mode, std::less<>>;

inline constexpr char Unmarked = '.';

struct Cell {
    std::size_t reel = 0, row = 0; // from 0
    int X() const { return int(reel) + 1; }
    int Y() const { return int(row) + 1; }
};
using Cells = std::vector<Cell>;

inline char& At(Grid& grid, Cell cell) {
    return grid[cell.reel][cell.row];
}
inline char At(const Grid& grid, Cell cell) {
    return grid[cell.reel][cell.row];
}
template <class Test>
Cells Where(const Grid& grid, Test test) {
    Cells cells;
    for (std::size_t reel = 0; reel < grid.size(); ++reel)
        for (std::size_t row = 0; row < grid[reel].size(); ++row)
            if (test(grid[reel][row])) cells.push_back({reel, row});
    return cells;
}
Cells Find(const Grid& grid, char symbol);
Cells Marked(const Grid& marks);

// The games that one prize has won; a paid spin is a run of one.
struct Run {
    int played = 0, count = 1;
    Grid held; // what stays from spin to spin; empty: nothing
    bool IsLast() const { return played + 1 >= count; }
};

// What a round was ordered to be, and how the spins of each mode help until it is.
struct Wish {
    std::string kind;
    std::map<std::string, Step, std::less<>> rigs;
    bool leadsOn = false; // otherwise it is one game, and nothing follows
};

class Play {
public:
    Play(const Modes& modes, int64_t bet, Dice& dice, MachineState& state, const Wish* wish);

    Round Finish();
    GameResult PlaySpin(const Mode& mode, Run& run, std::function<void()>& then);
    void PlayRun(const Mode& mode, Run& run);
    void PlayBonus(const BonusPrize& prize);
    void Add(GameResult game);
    SpinResult& BeginAnswer(); // further games go to one that the client has to ask for
    bool IsTooLong() const;    // to win further bonuses

    bool Wants(std::string_view kind) const { return _wish && !_isGranted && _wish->kind == kind; }
    std::size_t Below(std::size_t count) { return dice() % count; }
    int Between(int least, int most) { return least + int(Below(std::size_t(most - least + 1))); }
    bool OneIn(int count) { return Below(std::size_t(count)) == 0; }
    std::size_t Draw(std::span<const int> weights);
    Cells Some(Cells cells, int count); // at most so many, by chance

    const Modes& modes;
    const int64_t bet;
    Dice& dice;
    MachineState& state;
    Round round;

private:
    const Wish* _wish;
    bool _isGranted = false;
    int _games = 0;
};

struct Spin {
    Spin(Play& play, const Mode& mode, Run& run);

    void Land();
    void StopAt(std::size_t reel, std::size_t stop);
    const Grid& Strips() const { return mode.strips[std::size_t(game.reelstrip_set.value_or(0))]; }
    void Cover(Cell cell, char symbol) { At(landed, cell) = At(grid, cell) = symbol; }
    void Cover(const Grid& held);
    void Stick(const Cells& cells); // as they have landed, beside what is stuck already
    SymbolReplacement Replace(Cell cell, char symbol, bool asTag = false);

    Grid Marks(const Cells& cells = {}, char mark = 0) const; // 0: each cell's symbol
    // Coins before the mode's multiplier. The win is valid until the next one.
    WinResult& Win(int64_t coins, const Cells& cells);
    int64_t LineBets(int64_t count) const { return count * play.bet / mode.betUnits; }
    // A spin leads to one thing at most: one that would lead to more does not count, and is played anew.
    void LeadTo(std::function<void()> next);
    void Note(std::string kind);
    GameResult Finish();

    Play& play;
    const Mode& mode;
    Run& run;
    Grid landed, grid; // before and after their changes
    std::string above; // one symbol a reel
    GameResult game;
    std::function<void()> then;
    bool isVoid = false;
};

// Rigs: most reels stop where they show that symbol, or one that is drawn from their strips and the wilds for it.
Step Favour(char symbol);
void FavourAny(Spin& spin);

}
