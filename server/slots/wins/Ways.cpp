// Ways: a symbol pays for every path through its cells on neighbouring reels, from the left.
#include "server/slots/Mechanics.h"

#include <algorithm>

namespace Server::Slots {

namespace {

// Multiplies the matching cells of each reel until one has none. Counts of 2, 1, 3 and 0 give 6
// ways over 3 reels.
void PayWays(Spin& spin, const PayTable& table, char symbol) {
    auto matches = [&](char shown) { return spin.mode.Matches(shown, symbol); };
    int64_t ways = 1;
    std::size_t reels = 0;
    for (; reels < spin.grid.size(); ++reels) {
        const int64_t count = std::ranges::count_if(spin.grid[reels], matches);
        // Leaves before multiplying, as a zero would wipe out the ways found so far.
        if (count == 0) break;
        ways *= count;
    }
    const int64_t pays = table.Pays(symbol, reels);
    if (pays == 0) return;
    Cells cells = Where(spin.grid, matches);
    // Matching cells behind the gap belong to no path, so they are not marked.
    std::erase_if(cells, [reels](Cell cell) { return cell.reel >= reels; });
    NoteLength(spin, spin.Win(spin.LineBets(pays * ways), cells), reels);
}

}

void AddWays(Mode& mode) {
    if (mode.keys["slot_type"].Text() != "ways") return;
    OfferLengths(mode);
    mode.Add(Stage::Pay, [table = PayTable(mode, "ways")](Spin& spin) {
        for (char symbol : table.Symbols())
            PayWays(spin, table, symbol);
    });
}

}
