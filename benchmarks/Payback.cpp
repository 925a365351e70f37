/*
 * Plays slot machines a million rounds each and reports what they pay back, how often they win and
 * how often their features come; the time taken is a side matter. One benchmark is registered for
 * each entry of a folder of definitions, before main starts. A definition that cannot be loaded,
 * or a payback outside the limits where these apply, goes to Fail and so into the exit code of the
 * program.
 */
#include "benchmarks/Failures.h"
#include "runtime/data/Json.h"
#include "server/slots/SlotMachine.h"

#include <filesystem>
#include <fstream>
#include <memory>
#include <set>
#include <sstream>

namespace Server {
namespace {

// A file that cannot be opened gives an empty text here, not an exception.
std::string ReadFile(const std::filesystem::path& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

// Without one that cannot be played the others go on.
std::unique_ptr<const Slots::SlotMachine> MachineOf(benchmark::State& state, const std::filesystem::path& definition) {
    try {
        return std::make_unique<Slots::SlotMachine>(Runtime::Json::Parse(ReadFile(definition)));
    } catch (const std::exception& slip) {
        const std::string why = fmt::format("{}: {}", definition.string(), slip.what());
        // Fail makes the whole program end with an error, while SkipWithError marks this one
        // benchmark in the report. The caller must check for null and leave.
        Fail(state, why);
        state.SkipWithError(why.c_str());
        return nullptr;
    }
}

// What a machine gives back of 100 coins, how many spins one of them wins after, and how many until each feature. Where
// the player chooses, each option must be as good.
void Payback(benchmark::State& state, const std::filesystem::path& definition, bool mustBeFair) {
    constexpr int Rounds = 1'000'000, Bet = 1000;
    constexpr double Least = 92, Most = 97;
    const auto machine = MachineOf(state, definition);
    if (!machine) return;
    std::vector<int64_t> coins(1); // by option
    int64_t most = 0, wins = 0;
    std::map<std::string, int> features;
    // The totals live outside this loop but are divided by the rounds of a single pass, so the
    // benchmark must stay registered with one iteration.
    for (auto _ : state) {
        Slots::Dice dice(2026);
        Slots::MachineState player;
        for (int i = 0; i < Rounds; ++i) {
            const Slots::Round round = machine->Play(Bet, dice, player);
            // Until the first choice every option has earned the same, so new ones start with the
            // total of the first: {40000} becomes {40000, 40000, 40000} when three are offered.
            // The list never shrinks.
            if (round.isChoice) coins.resize(std::max(coins.size(), round.later.size()), coins.front());
            for (std::size_t option = 0; option < coins.size(); ++option) {
                const int64_t won = round.Coins(option);
                coins[option] += won;
                most = std::max(most, won);
            }
            wins += round.Coins() > 0;
            // A set, so that a kind counts once a round even if several games of the round have
            // it.
            std::set<std::string> kinds;
            for (auto* game : round.Games())
                kinds.insert(game->kinds.begin(), game->kinds.end());
            for (auto& kind : kinds)
                ++features[kind];
        }
    }
    double mean = 0;
    for (std::size_t option = 0; option < coins.size(); ++option) {
        // The bets add up to 1,000,000 * 1,000 coins, so 950,000,000 coins won give 95.
        const double payback = 100.0 * double(coins[option]) / Rounds / Bet;
        mean += payback / double(coins.size());
        if (coins.size() > 1) state.counters[fmt::format("of_100_coins_with_option_{}", option + 1)] = payback;
        if (mustBeFair && (payback < Least || payback > Most))
            Fail(state, fmt::format("{} pays back {:.1f}", definition.stem().string(), payback));
    }
    state.counters["of_100_coins"] = mean;
    state.counters["spins_a_win"] = Rounds / double(wins);
    state.counters["greatest_win_in_bets"] = double(most) / Bet;
    // Only features that came at least once are in the map, so count is not 0; one that never came
    // has no counter at all.
    for (auto& [kind, count] : features)
        state.counters["spins_to_" + kind] = double(Rounds) / count;
}

// The initializer runs before main, so the benchmarks are known by the time main runs them. With
// MACHINES set, mustBeFair is false: trial machines are measured but not held to the limits.
[[maybe_unused]] const bool machines = [] {
    const char* trials = std::getenv("MACHINES"); // a folder: tools/slots/strips.py measures what it tries
    for (auto& file : std::filesystem::directory_iterator(trials ? trials : "server/data/machines"))
        benchmark::RegisterBenchmark(("Payback/" + file.path().stem().string()).c_str(), Payback, file.path(), !trials)
            ->Iterations(1)
            ->Unit(benchmark::kMillisecond);
    return true;
}();

}
}
