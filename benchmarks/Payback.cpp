#include "runtime/data/Json.h"
#include "server/slots/SlotMachine.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

namespace Server {
namespace {

std::string ReadFile(const std::filesystem::path& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

// What a machine gives back of 100 coins, how many spins one of them wins after, and how many until each feature. Of a
// choice it takes each option in turn.
void Payback(benchmark::State& state, const std::filesystem::path& definition, bool mustBeFair) {
    constexpr int Rounds = 1'000'000, Bet = 1000;
    constexpr double Least = 92, Most = 97;
    const Slots::SlotMachine machine{Runtime::Json::Parse(ReadFile(definition))};
    int64_t coins = 0, most = 0, wins = 0, choices = 0;
    std::map<std::string, int> features;
    for (auto _ : state) {
        Slots::Dice dice(2026);
        Slots::MachineState player;
        for (int i = 0; i < Rounds; ++i) {
            const Slots::Round round = machine.Play(Bet, dice, player);
            const int64_t won = round.Coins(round.isChoice ? std::size_t(choices++) % round.later.size() : 0);
            coins += won;
            most = std::max(most, won);
            wins += won > 0;
            std::set<std::string> kinds;
            for (auto* game : round.Games())
                kinds.insert(game->kinds.begin(), game->kinds.end());
            for (auto& kind : kinds)
                ++features[kind];
        }
    }
    const double payback = 100.0 * double(coins) / Rounds / Bet;
    state.counters["of_100_coins"] = payback;
    state.counters["spins_a_win"] = Rounds / double(wins);
    state.counters["greatest_win_in_bets"] = double(most) / Bet;
    for (auto& [kind, count] : features)
        state.counters["spins_to_" + kind] = double(Rounds) / count;
    if (mustBeFair && (payback < Least || payback > Most))
        state.SkipWithError(("pays back " + std::to_string(payback)).c_str());
}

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
