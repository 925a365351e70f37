// Symbols that win wherever they lie: coins, as so many bets, and bonus games.
#include "server/slots/Mechanics.h"

#include <algorithm>

namespace Server::Slots {

namespace {

// A prize, the bonus game that may come with it, and the names under which that bonus is noted.
// Without a bonus, kinds stays empty.
struct Scatter {
    Prize prize;
    std::optional<BonusPrize> bonus;
    std::vector<std::string> kinds;
};

std::vector<std::string> KindsOf(const Mode& mode, const BonusPrize& bonus) {
    // The order of these checks matters: a wheel with several rounds has two kinds, while one with
    // a single round falls through to the next line and has just "wheel".
    if (bonus.game_type == "wheel" && bonus.rounds > 1) return {"wheel", "wheel_spins"};
    if (bonus.game_type != "freespins") return {bonus.game_type};
    if (mode.name == "main") return {"free_spins"};
    // Within a bonus game, free spins of the same game prolong it; those of another game are a
    // step up.
    return {bonus.game_name == mode.name ? "retrigger" : "super_free_spins"};
}

void CheckBonus(Mode& mode, const BonusPrize& bonus, char symbol) {
    const bool opensRound = bonus.is_infinity_free_spins || !bonus.choices.empty();
    if (opensRound && mode.name != "main")
        mode.Refuse("bonus_prize", "only a paid spin wins a choice or endless spins");
    // A bonus with choices has no rounds of its own to check. Its options are checked one by one
    // further down, with the same limits.
    if (bonus.choices.empty() && (bonus.rounds < 1 || bonus.rounds > 100)) mode.Refuse("rounds", "is from 1 to 100");
    // Only what can really be played is listed as an award: for a choice that is each of its
    // options, under the symbol of the scatter that opens it.
    if (bonus.choices.empty()) mode.awards.push_back({bonus.game_name, Favour(symbol)});
    for (auto& [option] : bonus.choices) {
        // Refused before the call below, so that options hold no further choices and the recursion
        // has one level.
        if (option.is_infinity_free_spins || !option.choices.empty())
            mode.Refuse("choices", "an option ends by itself");
        CheckBonus(mode, option, symbol);
    }
}

// The scatter must have a bonus; PayScatters asks for that before it calls.
void Award(Spin& spin, const Scatter& scatter) {
    const BonusPrize& bonus = *scatter.bonus;
    spin.game.bonus_prizes.push_back(bonus);
    for (const std::string& kind : scatter.kinds)
        spin.Note(kind);
    // The bonus is captured by reference. It lies in the list that the pay stage's lambda owns, so
    // that list has to outlive this step.
    spin.LeadTo([&play = spin.play, &run = spin.run, &bonus, isRetrigger = bonus.game_name == spin.mode.name] {
        // A retrigger adds to the run that is going on and starts no new one: 10 spins and a bonus
        // of 5 make 15.
        if (isRetrigger)
            run.count += bonus.rounds;
        else if (bonus.choices.empty())
            play.PlayBonus(bonus);
        else
            PlayChoice(play, bonus);
    });
}

void PayScatters(Spin& spin, const std::vector<Scatter>& scatters) {
    std::string paid;
    for (const Scatter& scatter : scatters) {
        const char symbol = scatter.prize.symbol;
        int64_t count = 0;
        for (const std::string& reel : spin.grid)
            count += std::ranges::count(reel, symbol);
        // Each symbol is paid once, by the first prize in the list whose number is reached. If
        // prizes for 5 and for 3 stand in that order, four symbols miss the first and win the
        // second.
        if (count < scatter.prize.number || paid.find(symbol) != std::string::npos) continue;
        paid += symbol;
        const Cells cells = Find(spin.grid, symbol);
        WinResult& win = spin.Win(scatter.prize.pays * spin.play.bet, cells);
        win.is_scatter = true;
        win.winning_scatter_groups = {spin.Marks(cells, 'S')};
        spin.game.scatter_coins_won += win.scatter_coins_won = win.coins_won;
        // A play that has become too long still gets the coins, but no further bonus.
        if (scatter.bonus && !spin.play.IsTooLong()) Award(spin, scatter);
    }
}

}

void AddScatters(Mode& mode) {
    std::vector<Scatter> scatters;
    for (const Prize& prize : mode.Prizes("scatter")) {
        // A prize for a symbol that these reels lack is dropped before its bonus is checked or
        // offered.
        if (!mode.IsOnReels(prize.symbol)) continue;
        Scatter& scatter = scatters.emplace_back(Scatter{.prize = prize});
        if (!prize.keys["bonus_prize"].IsObject()) continue;
        scatter.bonus = FromJson<BonusPrize>(prize.keys["bonus_prize"]);
        CheckBonus(mode, *scatter.bonus, prize.symbol);
        scatter.kinds = KindsOf(mode, *scatter.bonus);
        for (const std::string& kind : scatter.kinds)
            mode.OfferBonus(kind, Favour(prize.symbol));
    }
    if (!scatters.empty()) mode.Add(Stage::Pay, [scatters](Spin& spin) { PayScatters(spin, scatters); });
}

}
