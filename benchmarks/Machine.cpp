// What opening a machine costs, and a frame of it, all but the drawing itself.
#include "app/machine/session/SlotEngineController.h"
#include "benchmarks/AssetFiles.h"
#include "benchmarks/RunningApp.h"
#include "benchmarks/WriteVertices.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/reels/symbols/SymbolPoolManager.h"

#include <algorithm>
#include <chrono>

namespace {

using namespace Runtime;
namespace Engine = KVR::SlotEngine::Client;

class MachineInTheApp : public RunningApp {
public:
    explicit MachineInTheApp(std::string_view machine) {
        Open(machine);
        ClearTheView();
        StopRealTime();
        For(1);
    }
    void Spin(std::string_view kind) {
        Order("round", fmt::format(R"({{"kind": "{}"}})", kind));
        Session().SpinClck();
    }
    App::SlotEngineController& Session() { return Get<App::SlotEngineController>(); }
};

using Moment = void (*)(MachineInTheApp& app);

// The lines and symbols of a win, one after the other.
void ShowWin(MachineInTheApp& app) {
    app.Spin("medium");
    app.For(30); // through the celebration, and until everything has its room
}

// As many of each symbol as the strips could ever show at once: no pool has to grow while frames are measured.
void FillPools(MachineInTheApp& app) {
    constexpr int most = 12;
    auto& machine = app.Session().SlotEngineAPI().Object().Root();
    auto& pool = *machine.GetInChildren<Engine::SymbolPoolManager>(true);
    auto& definition = *machine.GetInChildren<Engine::SlotDefinitionFile>(true)->root;
    std::vector<SceneObject*> borrowed;
    for (auto& [id, symbol] : definition.Definition<Engine::SDF::SlotGameDefinition>("main")->paytable.symbol_list)
        for (int i = 0; i < most; ++i)
            borrowed.push_back(pool.GetSymbolObject("main", id));
    for (SceneObject* symbol : borrowed)
        pool.ReturnSymbolObject(*symbol);
}

// The answer is held back; the spin would be given up after 20 seconds.
void TurnReels(MachineInTheApp& app) {
    FillPools(app);
    for (int spin = 0; spin < 2; ++spin) { // once each for whatever keeps its room
        app.Order("withhold");
        app.Spin("lose");
        app.For(15);
        app.Order("calm");
        app.For(8);
    }
    app.Order("withhold");
    app.Spin("lose");
    app.For(3);
}

void SteadyFrames(benchmark::State& state, std::string_view machine, Moment prepare) {
    MachineInTheApp app(machine);
    prepare(app);
    app.Measure(state);
}

void FramesFloor(benchmark::State& state, std::string_view machine, Moment prepare) {
    static std::map<std::pair<std::string_view, Moment>, int> vertices; // it is run several times
    int& count = vertices[{machine, prepare}];
    if (count == 0) {
        MachineInTheApp app(machine);
        prepare(app);
        count = app.drawn.vertices;
    }
    WriteVertices(state, count);
}

constexpr std::string_view Plainest = "MoonVault", Heaviest = "OwlwickHollow";
constexpr auto Micro = benchmark::kMicrosecond;
BENCHMARK_CAPTURE(SteadyFrames, , Plainest, ShowWin)->Name("Machine")->Unit(Micro)->Iterations(3000);
BENCHMARK_CAPTURE(FramesFloor, , Plainest, ShowWin)->Name("MachineFloor")->Unit(Micro);
BENCHMARK_CAPTURE(SteadyFrames, , Heaviest, ShowWin)->Name("MachineHeavy")->Unit(Micro)->Iterations(3000);
BENCHMARK_CAPTURE(FramesFloor, , Heaviest, ShowWin)->Name("MachineHeavyFloor")->Unit(Micro);
BENCHMARK_CAPTURE(SteadyFrames, , Plainest, TurnReels)->Name("MachineInApp")->Unit(Micro)->Iterations(900);
BENCHMARK_CAPTURE(FramesFloor, , Plainest, TurnReels)->Name("MachineInAppFloor")->Unit(Micro);

// A machine that is on the device, until it can be played.
void OpenMachine(benchmark::State& state) {
    RunningApp app;
    app.Open(Plainest);
    for (auto _ : state) {
        state.PauseTiming();
        app.CloseMachine();
        state.ResumeTiming();
        app.Open(Plainest);
    }
}
BENCHMARK(OpenMachine)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

void OpenMachineFloor(benchmark::State& state) {
    RunningApp app;
    app.For(5); // what the lobby loads by itself
    const AssetFiles before = AssetFiles::AskedSoFar();
    app.Open(Plainest);
    const AssetFiles files = AssetFiles::AskedSoFar().Without(before);
    for (auto _ : state)
        files.Decode();
    files.Tell(state);
}
BENCHMARK(OpenMachineFloor)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

// A minute of spins: what the longest frame takes, beside the usual one.
void MachineMinute(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    MachineInTheApp machine(Plainest);
    machine.Spin("lose");
    machine.For(10);
    std::vector<double> frames;
    for (auto _ : state) {
        machine.Session().SpinClck();
        for (int i = 0; i < 3600; ++i) {
            if (i % 300 == 0) machine.Session().SpinClck();
            const auto start = Clock::now();
            machine.Frame();
            frames.push_back(std::chrono::duration<double, std::micro>(Clock::now() - start).count());
        }
    }
    std::sort(frames.begin(), frames.end());
    state.counters["median_us"] = frames[frames.size() / 2];
    state.counters["p99_us"] = frames[frames.size() * 99 / 100];
    state.counters["longest_us"] = frames.back();
}
BENCHMARK(MachineMinute)->Iterations(1)->Unit(benchmark::kMillisecond);

}
