// What opening a machine costs, and a frame of it, all but the drawing itself.
#include "app/core/session/PlayerPrefs.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/data/MachineDataManager.h"
#include "benchmarks/Allocations.h"
#include "benchmarks/AssetFiles.h"
#include "benchmarks/WriteVertices.h"
#include "game/Client.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "server/core/GameServer.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

namespace {

using namespace Runtime;

constexpr double FrameTime = 1.0 / 60;
// Sound is rendered for the time that really passes, and in the game by a thread of its own: here next to none passes.
constexpr double TimeScale = 10'000;

class MachineInTheApp {
public:
    // In the lobby, with a player whose level has opened every machine.
    MachineInTheApp() {
        Log::SetLevel(Log::Level::Error);
        _world.waitsForPending = true;
        Device::SetNetworkReachable(true);
        App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, true);
        Start();
        Order("change", R"({"Level": 14})");
        Start();
    }
    explicit MachineInTheApp(std::string_view machine) : MachineInTheApp() {
        Open(machine);
        Time::SetScale(float(TimeScale));
        For(1);
    }

    void Open(std::string_view machine) {
        Machines().StartMachine(_client->Services().Resolve<App::IMachineDataManager>().GetMachineData(machine));
        Until([this] { return Machines().HasMachineFullyFinishedLoading().Value(); });
    }
    void Close() {
        Machines().CloseMachine().Execute();
        Until([this] { return !Machines().IsInMachine().Value(); });
        For(1);
    }
    void Order(std::string_view name, std::string_view parameters = "{}") {
        _server.Order(name, Json::Parse(parameters));
    }
    void Spin(std::string_view kind) {
        Order("round", fmt::format(R"({{"kind": "{}"}})", kind));
        Session().SpinClck();
    }
    void For(double seconds) {
        for (double lived = 0; lived < seconds; lived += FrameTime)
            Frame();
    }
    void Frame() {
        _time->Advance(FrameTime / Time::Scale());
        _world.RunFrame();
        drawn = Renderer::Get().Collect();
    }

    App::SlotEngineController& Session() { return _client->Services().Resolve<App::SlotEngineController>(); }

    Renderer::Statistics drawn;

private:
    App::ISlotMachineManager& Machines() { return _client->Services().Resolve<App::ISlotMachineManager>(); }
    void Start() {
        _client.emplace(App::HostsConfig{.StaticAssets = _server.Address()});
        Until([this] { return _client->IsInLobby(); });
    }
    void Until(const std::function<bool()>& holds) {
        for (int frames = 0; !holds(); ++frames) {
            if (frames > 3600) throw std::runtime_error("the app does not get there");
            _time->Advance(FrameTime);
            _server.Settle();
            _world.RunFrame();
        }
    }

    std::shared_ptr<TestTime> _time = std::make_shared<TestTime>();
    World _world{_time};
    Window _window{{.offscreen = true}};
    Server::GameServer _server{{.seed = 3, .offersFeatures = false}};
    std::optional<Client> _client;
};

using Moment = void (*)(MachineInTheApp& app);

// The lines and symbols of a win, one after the other.
void ShowWin(MachineInTheApp& app) {
    app.Spin("medium");
    app.For(30); // through the celebration, and until everything has its room
}

// The answer is held back; the spin would be given up after 20 seconds.
void TurnReels(MachineInTheApp& app) {
    app.Spin("lose");
    app.For(8);
    app.Order("withhold");
    app.Spin("lose");
    app.For(3);
}

void SteadyFrames(benchmark::State& state, std::string_view machine, Moment prepare) {
    MachineInTheApp app(machine);
    prepare(app);
    const int64_t before = AllocationCount();
    for (auto _ : state)
        app.Frame();
    state.counters["allocations"] = double(AllocationCount() - before) / double(state.iterations());
    state.counters["draw_calls"] = app.drawn.drawCalls;
    state.counters["vertices"] = app.drawn.vertices;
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
    MachineInTheApp app;
    app.Open(Plainest);
    for (auto _ : state) {
        state.PauseTiming();
        app.Close();
        state.ResumeTiming();
        app.Open(Plainest);
    }
}
BENCHMARK(OpenMachine)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

void OpenMachineFloor(benchmark::State& state) {
    MachineInTheApp app;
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
