// A second start, with everything on the device, until the lobby is ready to be drawn.
#include "app/core/session/PlayerPrefs.h"
#include "benchmarks/AssetFiles.h"
#include "game/Client.h"
#include "runtime/core/Log.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "server/core/GameServer.h"

#include <benchmark/benchmark.h>

namespace {

using namespace Runtime;

constexpr double FrameTime = 1.0 / 60;
// A minute on the test's clock, 3,600 frames; a start that takes longer throws instead of looping
// for ever.
constexpr int MostFrames = 60 * 60;

struct Started {
    int frames = 0;
    AssetFiles files;
};

// World, window and client are made anew and are gone on return. Only the server, which the caller
// owns, and what lies on the device last from one start to the next.
Started StartOnce(Server::GameServer& server) {
    auto time = std::make_shared<TestTime>();
    World world(time);
    world.waitsForPending = true;
    Window window({.offscreen = true});
    Log::SetLevel(Log::Level::Error);
    Device::SetNetworkReachable(true);
    App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, true);

    Started started;
    Client client({.StaticAssets = server.Address()});
    for (; !client.IsInLobby(); ++started.frames) {
        if (started.frames > MostFrames) throw std::runtime_error("the lobby does not open");
        // The clock moves before the frame is run, so even the first frame has time passing.
        time->Advance(FrameTime);
        server.Settle();
        world.RunFrame();
    }
    Renderer::Get().Collect();
    // Taken while the client still lives, once the lobby's first frame has been collected.
    started.files = AssetFiles::AskedSoFar();
    return started;
}

void Start(benchmark::State& state) {
    Server::GameServer server({});
    // Not timed: it fills the device, so that the loop measures later starts only.
    StartOnce(server);
    for (auto _ : state)
        state.counters["frames"] = StartOnce(server).frames;
}
BENCHMARK(Start)->Unit(benchmark::kMillisecond)->UseRealTime();

// A window, and the same pictures and sounds.
void StartFloor(benchmark::State& state) {
    Server::GameServer server({});
    // This one start yields the list of files that each pass then decodes.
    const Started started = StartOnce(server);
    for (auto _ : state) {
        World world(std::make_shared<TestTime>());
        Window window({.offscreen = true});
        started.files.Decode();
    }
    started.files.Tell(state);
}
BENCHMARK(StartFloor)->Unit(benchmark::kMillisecond)->UseRealTime();

}
