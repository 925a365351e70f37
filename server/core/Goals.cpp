/*
 * Turns goal facts into goals and moves them on, spin by spin. Goal::Of scales the facts to the
 * player's usual bet, and Goal::Count finds the measure again by its stored name, so a goal needs
 * nothing but its fields between spins. A spin with a bet opens a round, and spins without one go
 * on under that round's decision.
 */
#include "server/core/Goals.h"

#include "server/features/profile/Progress.h"
#include "server/slots/Machines.h"

#include <cmath>

namespace Server {

JSON_FIELDS(Goal, JSON_KEYS(Goal, Counts, Target, Progress, MinBet, Machine, CountsRound))

namespace {

constexpr int BigWinType = 3;

struct Measure {
    enum Unit { Spins, Coins, Rounds };
    std::string_view name;
    Unit unit;
    int64_t (*of)(const PlayedSpin& spin);
};

constexpr Measure Measures[] = {
    {"spins", Measure::Spins, [](const PlayedSpin& spin) -> int64_t { return spin.bet > 0; }},
    {"freeSpins", Measure::Spins, [](const PlayedSpin& spin) -> int64_t { return spin.freeSpins; }},
    {"bet", Measure::Coins, [](const PlayedSpin& spin) { return spin.bet; }},
    {"win", Measure::Coins, [](const PlayedSpin& spin) { return spin.win; }},
    {"wins", Measure::Rounds, [](const PlayedSpin& spin) -> int64_t { return spin.win > 0; }},
    {"bigWins", Measure::Rounds, [](const PlayedSpin& spin) -> int64_t { return spin.winType >= BigWinType; }},
    {"bonuses", Measure::Rounds, [](const PlayedSpin& spin) -> int64_t { return spin.hasBonus || spin.freeSpins > 0; }},
    {"jackpots", Measure::Rounds, [](const PlayedSpin& spin) -> int64_t { return spin.hasJackpot; }}};

const Measure& MeasureOf(std::string_view name) {
    for (const Measure& measure : Measures)
        if (measure.name == name) return measure;
    throw std::invalid_argument("no goal counts \"" + std::string(name) + "\"");
}

// Players are asked for no bet that they cannot choose.
int64_t NearestBet(Request& request, double wanted) {
    const auto bets = *Bets(request.game, request.player).Get<std::vector<double>>("bets");
    // Of two bets equally near, the earlier in the list wins. The list must not be empty.
    return int64_t(*std::ranges::min_element(bets, {}, [wanted](double bet) { return std::abs(bet - wanted); }));
}

}

int64_t UsualBet(Request& request) {
    return int64_t(*Bets(request.game, request.player).Get<double>("recommendedBet"));
}

Goal Goal::Of(Request& request, JsonView facts) {
    const Measure& measure = MeasureOf(facts["counts"].Text());
    const auto bet = double(UsualBet(request));
    // With a usual bet of 200, a target of 50 becomes 10000 coins for "win" but stays 50 for
    // "spins".
    const double target = facts["target"].Number() * (measure.unit == Measure::Coins ? bet : 1);
    return {.Counts = std::string(measure.name),
            .Target = std::max<int64_t>(int64_t(target), 1),
            .MinBet = facts["minBet"].Exists() ? NearestBet(request, facts["minBet"].Number() * bet) : 0,
            .Machine = facts["machine"].Integer()};
}

bool Goal::Count(const PlayedSpin& spin) {
    // A spin without a bet leaves this as the round's paid spin set it. It can change although
    // false is returned.
    if (spin.bet > 0) CountsRound = spin.bet >= MinBet && (Machine == 0 || Machine == spin.machine.id);
    if (!CountsRound || IsReached()) return false;
    const Measure& measure = MeasureOf(Counts);
    const int64_t amount = measure.of(spin);
    // Such a goal moves once a round: a win in the paid spin and two in its free spins count 1,
    // not 3.
    if (amount > 0 && measure.unit == Measure::Rounds) CountsRound = false;
    Progress = std::min(Progress + amount, Target);
    return amount > 0;
}

}
