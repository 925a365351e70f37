// Now and then a square of one symbol lands. When it wins, it is shown as one big symbol.
#include "server/slots/Mechanics.h"

#include <algorithm>

namespace Server::Slots {

namespace {

// Blocks count reels and rows from 1, cells from 0: a block of 2 by 2 at reel 2 and offset 1
// covers reels 1 and 2, rows 0 and 1.
Cells CellsOf(const SymbolAnimation& block) {
    Cells cells;
    for (int reel = 0; reel < block.x_scale; ++reel)
        for (int row = 0; row < block.y_scale; ++row)
            cells.push_back({std::size_t(block.reel_index - 1 + reel), std::size_t(block.offset - 1 + row)});
    return cells;
}

// Drops a block if any of its cells no longer shows what landed, or if none of them is part of a
// win.
void ShowIfItWins(Spin& spin) {
    GameResult& game = spin.game;
    std::erase_if(game.symbol_animations, [&](const SymbolAnimation& block) {
        const Cells cells = CellsOf(block);
        const bool isWhole =
            std::ranges::all_of(cells, [&](Cell cell) { return At(spin.grid, cell) == At(spin.landed, cell); });
        // Without a win the grid of winning symbols is empty, so this has to be tested before its
        // cells are read.
        return !isWhole || game.winning_symbols.empty() ||
               std::ranges::all_of(cells, [&](Cell cell) { return At(game.winning_symbols, cell) == Unmarked; });
    });
    if (!game.symbol_animations.empty()) spin.Note("big_symbol");
}

}

void AddBigSymbols(Mode& mode) {
    JsonView keys = mode.math["big_symbols"];
    if (!keys.IsObject()) return;
    // Taken from the shortest reel, so a block fits wherever it is put.
    const int oneIn = mode.Number(keys, "one_in", 1, 1'000'000), rows = std::ranges::min(mode.heights),
              reels = int(mode.heights.size());
    const std::string symbols = mode.Symbols(keys, "symbols");
    const std::vector<int> weights = mode.Weights(keys["sizes"]);
    std::vector<int> sizes;
    // In the same order as the weights, as one index serves both.
    for (auto& [key, size] : keys["sizes"].Entries())
        sizes.push_back(mode.Number(size, "cells", 2, std::min(rows, reels)));

    mode.Offer("big_symbol");
    mode.Add(Stage::Cover, [=](Spin& spin) {
        Play& play = spin.play;
        if (!play.Wants("big_symbol") && !play.OneIn(oneIn)) return;
        const int size = sizes[play.Draw(weights)];
        // With 5 reels and a size of 3, the block starts on reel 1, 2 or 3, so it does not run off
        // the edge.
        const SymbolAnimation block{play.Between(1, reels - size + 1), play.Between(1, rows - size + 1), size, size};
        const char symbol = symbols[play.Below(symbols.size())];
        for (Cell cell : CellsOf(block))
            spin.Cover(cell, symbol);
        // Noted for now; ShowIfItWins decides in the Keep stage whether the client sees it.
        spin.game.symbol_animations.push_back(block);
    });
    mode.Add(Stage::Keep, ShowIfItWins);
}

}
