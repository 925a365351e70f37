// Free spins: so many as were won, or endless ones, which go on until a symbol ends them.
#include "server/slots/Mechanics.h"

#include <climits>

namespace Server::Slots {

namespace {

struct Ending {
    char symbol;
    int least, most; // spins
};

// Each is an answer of its own.
void PlayEndless(Play& play, const Mode& mode) {
    play.round.first.sub_games = {{.game_mode = mode.name, .is_infinity_free_spins = true}};
    // The count is not what ends this: the loop stops when the ending's step has set the flag on a
    // game.
    for (Run run{.count = INT_MAX};; ++run.played) {
        play.BeginAnswer();
        std::function<void()> then;
        // What the spin would lead to is dropped. AddEnding refuses modes with awards, so no bonus
        // gets lost here.
        GameResult game = play.PlaySpin(mode, run, then);
        const bool isLast = game.is_end_infinity_free_spins;
        play.Add(std::move(game));
        if (isLast) return;
    }
}

void AddEnding(Mode& mode, JsonView keys) {
    const int least = mode.Number(keys, "least", 1, 100);
    const Ending ending{mode.Symbol(keys, "end_symbol"), least, mode.Number(keys, "most", least, 100)};
    // AddFreeSpins is the last of SlotMechanics, so the awards of the other mechanics are known by
    // now.
    if (!mode.IsOnReels(ending.symbol) || !mode.awards.empty())
        mode.Refuse("endless", "the reels hold its end, and no bonus");
    mode.Add(Stage::Pay, [ending](Spin& spin) {
        const bool ends = spin.game.is_end_infinity_free_spins = !Find(spin.grid, ending.symbol).empty();
        const int number = spin.run.played + 1;
        // With least 5 and most 10, the end symbol on spin 4 makes the spin void, and so does its
        // absence on spin 10. The end therefore falls on one of the spins 5 to 10.
        if (ends ? number < ending.least : number >= ending.most) spin.isVoid = true;
    });
}

}

void AddFreeSpins(Mode& mode) {
    if (mode.name == "main") return;
    if (mode.name.find("freespin") == std::string::npos)
        mode.Refuse("game_modes", "the names of free spins contain \"freespin\"");
    const bool isEndless = mode.math["endless"].IsObject();
    if (isEndless) AddEnding(mode, mode.math["endless"]);
    mode.Add(Stage::Prepare, [](Spin& spin) {
        spin.game.is_free_spin = true;
        if (spin.mode.multiplier > 1) spin.game.multiplier = spin.mode.multiplier;
    });
    mode.playBonus = [&mode, isEndless](Play& play, const BonusPrize& prize) {
        // The prize comes from the mode that awards it, so whether both agree is only seen when
        // the bonus is played.
        if (prize.is_infinity_free_spins != isEndless) mode.Refuse("endless", "prize and mode differ in it");
        if (isEndless) return PlayEndless(play, mode);
        // Counted free spins are one run and stay in the current answer, unlike endless ones.
        Run run{.count = prize.rounds};
        play.PlayRun(mode, run);
    };
}

}
