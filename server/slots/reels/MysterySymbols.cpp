// Mystery symbols all turn into the same symbol. In a surge, one ordinary symbol is a mystery too while the reels spin.
#include "server/slots/Mechanics.h"

#include <algorithm>

namespace Server::Slots {

namespace {

void AddSurge(Mode& mode, JsonView keys, char mystery) {
    const int oneIn = mode.Number(keys, "one_in", 1, 1'000'000);
    const std::string symbols = mode.Symbols(keys, "symbols");
    mode.Offer("mystery_surge");
    mode.Add(Stage::Cover, [=](Spin& spin) {
        // An ordered surge needs no luck; otherwise it comes in one spin out of `oneIn`.
        if (!spin.play.Wants("mystery_surge") && !spin.play.OneIn(oneIn)) return;
        const char swapped = symbols[spin.play.Below(symbols.size())];
        for (Cell cell : Find(spin.landed, swapped))
            spin.Cover(cell, mystery);
        // Finish puts `above` in front of each reel, so the symbols up there have to turn too.
        std::ranges::replace(spin.above, swapped, mystery);
        const OrderedMap<std::string, std::string> swap{{{swapped}, {mystery}}};
        spin.game.pre_spin_changes = Json::Object();
        spin.game.pre_spin_changes->Set("all_reels", ToJson(swap));
        if (keys["animation"].IsObject()) spin.game.animations.emplace_back(keys["animation"]);
        spin.Note("mystery_surge");
    });
}

void Reveal(Spin& spin, const Cells& cells, char symbol) {
    // Only `grid` changes. `landed` keeps the mystery symbol, so the result holds the reels both
    // before and after the reveal. The loop comes before Marks, which reads the new symbols from
    // `grid`.
    for (Cell cell : cells)
        At(spin.grid, cell) = symbol;
    const bool isWild = spin.mode.IsWild(symbol); // a wild is laid over the mystery symbol
    spin.game.post_spin_changes = {spin.Marks(cells), isWild ? spin.Marks(cells, 'T') : Grid()};
    spin.Note("mystery");
    if (isWild) spin.Note("mystery_wilds");
}

}

void AddMysterySymbols(Mode& mode) {
    JsonView keys = mode.math["mystery"];
    if (!keys.IsObject()) return;
    const char mystery = mode.Symbol(keys, "symbol");
    const std::vector<int> weights = mode.Weights(keys["reveals"]);
    // Gathered in the same order as `weights`, so that one drawn index fits both: with weights 5,
    // 3 and 2, a roll of 6 gives index 1, the second symbol.
    std::string symbols;
    for (auto& [key, reveal] : keys["reveals"].Entries())
        symbols += mode.Symbol(reveal, "symbol");

    mode.Offer("mystery", Favour(mystery));
    if (std::ranges::any_of(symbols, [&](char symbol) { return mode.IsWild(symbol); }))
        mode.Offer("mystery_wilds", Favour(mystery));
    if (keys["surge"].IsObject()) AddSurge(mode, keys["surge"], mystery);
    // Change runs after Cover, so the cells of a surge are found here as well. One draw serves
    // them all.
    mode.Add(Stage::Change, [=](Spin& spin) {
        if (const Cells cells = Find(spin.grid, mystery); !cells.empty())
            Reveal(spin, cells, symbols[spin.play.Draw(weights)]);
    });
}

}
