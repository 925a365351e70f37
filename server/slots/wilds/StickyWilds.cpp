// Wilds that stay where they land: until the free spins end, or for the few paid spins of a spell.
#include "server/slots/Mechanics.h"

namespace Server::Slots {

namespace {

// The wilds that have landed join those that are held. True when there were any.
bool Stick(Spin& spin, Grid& held, char wild, bool isLast) {
    // The first spin of a run or spell has no grid yet and begins with an unmarked one.
    if (held.empty()) held = spin.Marks();
    Cells fresh = Find(spin.landed, wild);
    // A wild on a cell that is already held is not new and must not be reported again.
    std::erase_if(fresh, [&](Cell cell) { return At(held, cell) != Unmarked; });
    for (Cell cell : fresh)
        At(held, cell) = wild;
    spin.Stick(fresh);
    spin.game.remove_stuck_symbols = isLast;
    return !fresh.empty();
}

// Kept in the machine's told state, which is stored with the seat, so a spell lasts from one paid
// spin to the next.
struct Spell {
    char symbol, wild;
    int number, rounds, stripSet;
    std::string flag;
    JsonView keys;

    bool Runs(const Spin& spin) const { return spin.play.state.told.flags.contains(flag); }

    // Its symbols are the first wilds, from the next spin on.
    void Begin(Spin& spin, const Cells& cells) const {
        spin.game.delayed_stuck_symbols = spin.Marks(cells, wild);
        spin.game.flags_enabled = {{flag, rounds}};
        if (keys["animation"].IsObject()) spin.game.animations.emplace_back(keys["animation"]);
        // Storing the bet locks it: BeginRound refuses any other until this state is cleared.
        spin.play.state.told = {spin.play.bet, spin.game.delayed_stuck_symbols, {{flag, rounds}}};
        spin.Note("spell");
    }

    void Continue(Spin& spin) const {
        GameState& state = spin.play.state.told;
        // The spin that begins the spell is not counted. With 3 rounds, the next spins bring this
        // to 2, 1 and 0, and the third one is the last.
        const bool isLast = --state.flags[flag] <= 0;
        Stick(spin, state.main_stuck_symbols, wild, isLast);
        if (keys["highlight_options"].IsObject()) spin.game.highlight_options.emplace(keys["highlight_options"]);
        if (!isLast) return;
        spin.game.flags_disabled = {flag};
        // Comes last, since Stick works on the grid inside this state. It frees the bet and
        // removes the wilds and the flag in one go.
        state = {};
    }
};

}

void AddStickyWilds(Mode& mode) {
    if (!mode.math["sticky_wilds"].IsObject()) return;
    const char wild = mode.Symbol(mode.math["sticky_wilds"], "symbol");
    mode.Offer("sticky_wilds", Favour(wild));
    mode.Add(Stage::Cover, [](Spin& spin) { spin.Cover(spin.run.held); });
    mode.Add(Stage::Keep, [wild](Spin& spin) {
        // On the last spin the wilds are removed only if nothing is set to follow it in spin.then.
        if (Stick(spin, spin.run.held, wild, spin.run.IsLast() && !spin.then)) spin.Note("sticky_wilds");
    });
}

void AddSpell(Mode& mode) {
    JsonView keys = mode.math["spell"];
    // Only in the main mode, as its rounds are counted in paid spins.
    if (!keys.IsObject() || mode.name != "main") return;
    const Spell spell{mode.Symbol(keys, "symbol"),
                      mode.Symbol(keys, "wild"),
                      mode.Number(keys, "number", 1, 100),
                      mode.Number(keys, "rounds", 1, 100),
                      mode.Number(keys, "reelstrip_set", 1, int(mode.strips.size()) - 1),
                      std::string(keys["flag"].Text("spell")),
                      keys};
    mode.OfferBonus("spell", Favour(spell.symbol));
    mode.Add(Stage::Prepare, [spell](Spin& spin) {
        if (spell.Runs(spin)) spin.game.reelstrip_set = spell.stripSet;
    });
    mode.Add(Stage::Cover, [](Spin& spin) { spin.Cover(spin.play.state.told.main_stuck_symbols); });
    mode.Add(Stage::Pay, [spell](Spin& spin) { // no bonus comes between its spins
        // The empty step takes the place of what could follow. The count is checked as well,
        // because the spin that begins a spell has no flag until Keep.
        if (spell.Runs(spin) || int(Find(spin.grid, spell.symbol).size()) >= spell.number) spin.LeadTo([] {});
    });
    mode.Add(Stage::Keep, [spell](Spin& spin) {
        // Returns before the count, so symbols that land during a spell, its last spin included,
        // neither prolong it nor begin another.
        if (spell.Runs(spin)) return spell.Continue(spin);
        if (const Cells cells = Find(spin.grid, spell.symbol); int(cells.size()) >= spell.number)
            spell.Begin(spin, cells);
    });
}

}
