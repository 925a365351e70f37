// Free spins that begin with wilds on the reels, each of which moves in its own way in every spin.
#include "server/slots/Mechanics.h"

namespace Server::Slots {

namespace {

struct Roamer {
    char symbol;
    std::string way;
    std::vector<bool> mayStandOn; // by reel

    bool Reaches(Cell from, Cell to) const {
        // By default one step along a reel or a row: from 2,2 to 3,2 is allowed, to 3,3 is not.
        // The two named ways allow any distance along their line.
        const int across = std::abs(from.X() - to.X()), down = std::abs(from.Y() - to.Y());
        return way == "horizontal" ? down == 0 : way == "vertical" ? across == 0 : across + down == 1;
    }
    Cells FreeCells(const Grid& taken) const {
        Cells cells = Find(taken, Unmarked);
        std::erase_if(cells, [this](Cell cell) { return !mayStandOn[cell.reel]; });
        return cells;
    }
};

void PlaceRoamers(Spin& spin, const std::vector<Roamer>& roamers) {
    // Starts from an empty grid. Each wild is marked before the next one is placed, so no two
    // begin on the same cell.
    spin.run.held = spin.Marks();
    for (const Roamer& roamer : roamers)
        for (Cell cell : spin.play.Some(roamer.FreeCells(spin.run.held), 1))
            At(spin.run.held, cell) = roamer.symbol;
}

// One that is walled in stays where it is.
void Roam(Spin& spin, const std::vector<Roamer>& roamers) {
    if (spin.run.held.empty()) PlaceRoamers(spin, roamers);
    // The client gets the starting places, before the first move.
    if (spin.run.played == 0) spin.game.transferred_symbols = spin.run.held;
    // Moves are marked in a copy, while the wilds are looked up in the old places. Otherwise one
    // that has moved could be found again and moved twice in a spin.
    Grid places = spin.run.held;
    for (const Roamer& roamer : roamers)
        for (Cell from : Find(spin.run.held, roamer.symbol)) {
            Cells free = roamer.FreeCells(places);
            std::erase_if(free, [&](Cell to) { return !roamer.Reaches(from, to); });
            const Cell to = free.empty() ? from : free[spin.play.Below(free.size())];
            // The old place must be cleared first: for a wild that stays, both are the same cell,
            // and the other order would erase it.
            At(places, from) = Unmarked;
            At(places, to) = At(spin.grid, to) = roamer.symbol;
            spin.game.roaming_symbols.push_back({from.X(), from.Y(), to.X(), to.Y()});
        }
}

// Rebuilds the held grid from the moves that Roam recorded in this spin, so the places left behind
// are dropped.
void KeepPlaces(Spin& spin) {
    spin.Stick({});
    spin.run.held = spin.Marks();
    for (const RoamingSymbol& move : spin.game.roaming_symbols) {
        // Recorded positions count from 1 and cells from 0, so a new_x of 3 is reel 2.
        const Cell to{std::size_t(move.new_x - 1), std::size_t(move.new_y - 1)};
        At(spin.run.held, to) = At(spin.grid, to);
    }
    spin.game.remove_stuck_symbols = spin.run.IsLast() && !spin.then;
    spin.Note("roaming_wilds");
}

}

void AddRoamingWilds(Mode& mode) {
    if (!mode.math["roaming_wilds"].IsObject()) return;
    std::vector<Roamer> roamers;
    for (char symbol : mode.Symbols(mode.math["roaming_wilds"], "symbols")) {
        JsonView keys = mode.SymbolKeys(symbol);
        Roamer& roamer = roamers.emplace_back(Roamer{symbol, std::string(keys["roaming_type"].Text()), {}});
        if (roamer.way.empty()) mode.Refuse("roaming_type", "a roaming wild has none");
        // The weight serves only as a yes or no: 1 or more lets the wild stand on that reel.
        for (std::size_t reel = 0; reel < mode.heights.size(); ++reel)
            roamer.mayStandOn.push_back(keys["roaming_destination_reel_weights"][reel].Number(1) >= 1);
    }
    mode.Offer("roaming_wilds");
    mode.Add(Stage::Change, [roamers](Spin& spin) { Roam(spin, roamers); });
    mode.Add(Stage::Keep, KeepPlaces);
}

}
