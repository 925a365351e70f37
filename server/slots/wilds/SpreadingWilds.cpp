// Symbols that make more wilds once they have landed: over their reel, around them, or anywhere.
#include "server/slots/Mechanics.h"

#include <algorithm>

namespace Server::Slots {

namespace {

// The counts and the tag matter to Scatter alone; Expand always takes the whole reel and ignores
// them.
struct Spread {
    char symbol, wild;
    std::string animation;
    int least = 0, most = 0;
    bool asTags = false;
};

Spread ReadSpread(const Mode& mode, JsonView keys) {
    return {mode.Symbol(keys, "symbol"), mode.Symbol(keys, "wild"), std::string(keys["animation"].Text())};
}

Spread ReadCountedSpread(const Mode& mode, JsonView keys) {
    Spread spread = ReadSpread(mode, keys);
    spread.least = mode.Number(keys, "least", 1, 100);
    // The lower bound is the value just read, so that Between never gets a reversed range.
    spread.most = mode.Number(keys, "most", spread.least, 100);
    spread.asTags = keys["tag"].Bool();
    return spread;
}

// Only what a wild stands for gives way to it: never a scatter, or a symbol that has yet to spread.
WildGroup Scatter(Spin& spin, const Spread& spread, Cell from, std::size_t reach) {
    Cells near =
        Where(spin.grid, [&](char shown) { return shown != spread.wild && spin.mode.Matches(spread.wild, shown); });
    // Subtracts the smaller from the larger, as unsigned numbers would wrap below zero. With a
    // reach of 1, reels 0 and 1 are near, 0 and 2 are far.
    auto isFar = [reach](std::size_t one, std::size_t other) {
        return std::max(one, other) - std::min(one, other) > reach;
    };
    std::erase_if(near, [&](Cell cell) { return isFar(cell.reel, from.reel) || isFar(cell.row, from.row); });
    WildGroup group{.x = from.X(), .y = from.Y(), .animation = spread.animation};
    for (Cell cell : spin.play.Some(std::move(near), spin.play.Between(spread.least, spread.most)))
        group.symbol_replacements.push_back(spin.Replace(cell, spread.wild, spread.asTags));
    return group;
}

// Unlike Scatter, it does not ask what the wild stands for: every cell of the reel gives way, the
// triggering one included.
void Expand(Spin& spin, const Spread& spread, Cell from) {
    Expansion expansion{.reel = from.X(),
                        .triggering_position = from.Y(),
                        .added_symbol = {spread.wild},
                        .animation = spread.animation};
    for (std::size_t row = 0; row < spin.grid[from.reel].size(); ++row)
        expansion.symbol_replacements.push_back(spin.Replace({from.reel, row}, spread.wild));
    spin.game.expansions.push_back(std::move(expansion));
}

void Explode(Spin& spin, const Spread& spread, Cell from) {
    WildGroup group = Scatter(spin, spread, from, 1);
    // The symbol's own cell comes on top of the drawn number, so a most of 4 can give 5 wilds. It
    // also means that an explosion is never empty, whereas Throw has to check for that.
    group.symbol_replacements.push_back(spin.Replace(from, spread.wild));
    spin.game.explosions.push_back(std::move(group));
}

void Throw(Spin& spin, const Spread& spread, Cell from) {
    // No distance exceeds SIZE_MAX, so the whole grid is within reach.
    WildGroup group = Scatter(spin, spread, from, SIZE_MAX);
    group.bounding_region = {1, 1, int(spin.grid.size()), std::ranges::max(spin.mode.heights)};
    if (!group.symbol_replacements.empty()) spin.game.randoms.push_back(std::move(group));
}

// Shared frame of the three kinds: "read" takes the settings once, when the mode is set up, and
// "act" runs for each symbol that has landed. The step keeps its own copies of kind and spread, as
// it outlives this call.
void AddSpread(Mode& mode, const std::string& kind, Spread (*read)(const Mode&, JsonView),
               void (*act)(Spin&, const Spread&, Cell)) {
    if (!mode.math[kind].IsObject()) return;
    const Spread spread = read(mode, mode.math[kind]);
    mode.Offer(kind, Favour(spread.symbol));
    mode.Add(Stage::Change, [=](Spin& spin) {
        // Looks at what landed, not at the grid that "act" changes, so a symbol covered by another
        // one's wilds still has its turn.
        for (Cell cell : Find(spin.landed, spread.symbol)) {
            // A second symbol on a reel that has just expanded has nothing left to do. Only the
            // latest expansion is compared, so this counts on the cells coming reel by reel.
            if (!spin.game.expansions.empty() && spin.game.expansions.back().reel == cell.X()) continue;
            act(spin, spread, cell);
            spin.Note(kind);
        }
    });
}

}

void AddExpandingWilds(Mode& mode) {
    AddSpread(mode, "expanding_wilds", ReadSpread, Expand);
}

void AddExplodingWilds(Mode& mode) {
    AddSpread(mode, "exploding_wilds", ReadCountedSpread, Explode);
}

void AddRandomWilds(Mode& mode) {
    AddSpread(mode, "random_wilds", ReadCountedSpread, Throw);
}

}
