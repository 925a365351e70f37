// What a frame of Moon Vault costs, all but the drawing itself.
#include "app/core/session/PlayerPrefs.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "benchmarks/Allocations.h"
#include "benchmarks/WriteVertices.h"
#include "game/Client.h"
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

class OpenMachine {
public:
    OpenMachine() {
        Log::SetLevel(Log::Level::Error);
        _world.waitsForPending = true;
        App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, true);
        _client.emplace(App::HostsConfig{.StaticAssets = fmt::format("http://127.0.0.1:{}", _server.Port())});
        while (!_client->IsInLobby())
            Frame();
        auto& machines = _client->Services().Resolve<App::ISlotMachineManager>();
        machines.EnterIntoFirstMachine();
        while (!machines.HasMachineFullyFinishedLoading().Value())
            Frame();
        Time::SetScale(float(TimeScale));
        For(1);
    }

    void Spin(std::string_view kind) {
        _server.Order("round", Json::Parse(fmt::format(R"({{"kind": "{}"}})", kind)));
        Session().SpinClck();
    }
    void For(double seconds) {
        for (double lived = 0; lived < seconds; lived += FrameTime)
            Frame();
    }
    void Frame() {
        _time->Advance(FrameTime / Time::Scale());
        _world.RunFrame();
        vertices = Renderer::Get().Collect().vertices;
    }

    App::SlotEngineController& Session() { return _client->Services().Resolve<App::SlotEngineController>(); }
    int vertices = 0;

private:
    std::shared_ptr<TestTime> _time = std::make_shared<TestTime>();
    World _world{_time};
    Window _window{{.offscreen = true}};
    Server::GameServer _server{{.seed = 3}};
    std::optional<Client> _client;
};

// The lines and symbols of a win, one after the other.
void Machine(benchmark::State& state) {
    OpenMachine machine;
    machine.Spin("medium");
    machine.For(30); // through the celebration, and until everything has its room
    const int64_t before = AllocationCount();
    for (auto _ : state)
        machine.Frame();
    state.counters["allocations"] = double(AllocationCount() - before) / double(state.iterations());
    state.counters["vertices"] = machine.vertices;
}
BENCHMARK(Machine)->Unit(benchmark::kMicrosecond);

void MachineFloor(benchmark::State& state) {
    int count = 0;
    {
        OpenMachine machine;
        machine.Spin("medium");
        machine.For(30);
        count = machine.vertices;
    }
    WriteVertices(state, count);
}
BENCHMARK(MachineFloor)->Unit(benchmark::kMicrosecond);

// A minute of spins: what the longest frame takes, beside the usual one.
void MachineMinute(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    OpenMachine machine;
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
