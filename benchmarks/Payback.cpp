#include "runtime/data/Json.h"
#include "server/slots/SlotMachine.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <sstream>

namespace Server {
namespace {

std::string ReadFile(const std::filesystem::path& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

// What a machine gives back of 100 coins, how many spins one of them wins after, and how many until free spins.
void Payback(benchmark::State& state, const std::filesystem::path& definition) {
    constexpr int Rounds = 1'000'000, Bet = 100;
    const SlotMachine machine{Json::Parse(ReadFile(definition))};
    int64_t coins = 0, most = 0, wins = 0, freeSpins = 0;
    for (auto _ : state) {
        Dice dice(2026);
        for (int i = 0; i < Rounds; ++i) {
            const SlotRound round = machine.Play(Bet, dice);
            const int64_t won = CoinsOf(round);
            coins += won;
            most = std::max(most, won);
            wins += won > 0;
            freeSpins += round.size() > 1;
        }
    }
    const double rounds = double(Rounds) * double(state.iterations());
    state.counters["of_100_coins"] = double(coins) / rounds;
    state.counters["spins_a_win"] = rounds / double(wins);
    state.counters["spins_to_free_spins"] = rounds / double(freeSpins);
    state.counters["greatest_win_in_bets"] = double(most) / Bet;
}

[[maybe_unused]] const bool machines = [] {
    for (auto& file : std::filesystem::directory_iterator("server/data/machines"))
        benchmark::RegisterBenchmark(("Payback/" + file.path().stem().string()).c_str(), Payback, file.path())
            ->Iterations(1)
            ->Unit(benchmark::kMillisecond);
    return true;
}();

}
}
