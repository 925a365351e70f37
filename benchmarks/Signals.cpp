/*
 * Compares a dispatch through SignalHub with the same calls made through a plain vector of
 * std::function. Both benchmarks drive the same Reel listener, so the difference between their
 * times is what the hub itself adds. Only the hub's side also counts allocations, from after the
 * listeners are registered.
 */
#include "benchmarks/Allocations.h"
#include "runtime/core/Owner.h"
#include "runtime/streams/SignalHub.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int ListenerCount = 20;

class SetModeSignal : public Runtime::Signal<std::string, int> {};

struct Reel : Runtime::Owner {
    void OnSetMode(const std::string& mode, int count) {
        // Uses both arguments, so that neither the call nor its parameters can be optimised away:
        // "main" and 1 add 5.
        benchmark::DoNotOptimize(symbols += int(mode.size()) + count);
    }
    int symbols = 0;
};

}

// One dispatch to 20 listeners.
static void Signal(benchmark::State& state) {
    Runtime::SignalHub hub;
    std::vector<Reel> reels(ListenerCount);
    for (Reel& reel : reels)
        hub.AddListener<SetModeSignal>(reel, &Reel::OnSetMode);
    const std::string mode = "main";
    const int64_t before = AllocationCount();
    for (auto _ : state)
        hub.Dispatch<SetModeSignal>(mode, 1);
    // A total over all passes, not a share of each.
    state.counters["allocations"] = double(AllocationCount() - before);
}
BENCHMARK(Signal);

// The same calls through a vector of functions.
static void SignalFloor(benchmark::State& state) {
    // Sized once and not grown afterwards, because the lambdas below hold references to its
    // elements.
    std::vector<Reel> reels(ListenerCount);
    std::vector<std::function<void(const std::string&, int)>> listeners;
    for (Reel& reel : reels)
        listeners.push_back([&reel](const std::string& mode, int count) { reel.OnSetMode(mode, count); });
    const std::string mode = "main";
    for (auto _ : state)
        for (auto& listener : listeners)
            listener(mode, 1);
}
BENCHMARK(SignalFloor);
