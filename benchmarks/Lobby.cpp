// What a frame of the lobby costs while its strip scrolls, all but the drawing itself.
#include "app/core/session/PlayerPrefs.h"
#include "benchmarks/Allocations.h"
#include "benchmarks/WriteVertices.h"
#include "game/Client.h"
#include "runtime/core/Log.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "runtime/ui/ScrollView.h"
#include "server/core/GameServer.h"

#include <benchmark/benchmark.h>

namespace {

using namespace Runtime;

constexpr double FrameTime = 1.0 / 60;
constexpr int FramesThereAndBack = 240;

class ScrollingLobby {
public:
    ScrollingLobby() {
        Log::SetLevel(Log::Level::Error);
        _world.waitsForPending = true;
        Device::SetNetworkReachable(true);
        App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, true);
        _client.emplace(App::HostsConfig{.StaticAssets = _server.Address()});
        for (int frames = 0; !_client->IsInLobby(); ++frames) {
            if (frames > 3600) throw std::runtime_error("the lobby does not open");
            _time->Advance(FrameTime);
            _server.Settle();
            _world.RunFrame();
        }
        // Sound is rendered for the time that really passes: from here on next to none does.
        Time::SetScale(TimeScale);
        _strip = Scene::FindByName("AllPanel")->Get<ScrollView>();
        for (int i = 0; i < 4 * FramesThereAndBack; ++i) // until the tooltip has gone, and everything has its room
            Frame();
    }

    void Frame() {
        _strip->SetHorizontalPosition(0.5f - 0.5f * std::cos(2 * Pi * float(++_frame) / FramesThereAndBack));
        _time->Advance(FrameTime / TimeScale);
        _world.RunFrame();
        drawn = Renderer::Get().Collect();
    }

    Renderer::Statistics drawn;

private:
    static constexpr float TimeScale = 10'000;

    std::shared_ptr<TestTime> _time = std::make_shared<TestTime>();
    World _world{_time};
    Window _window{{.offscreen = true}};
    Server::GameServer _server{{.offersFeatures = false}}; // nothing covers the lobby
    std::optional<Client> _client;
    Ref<ScrollView> _strip;
    int _frame = 0;
};

void Lobby(benchmark::State& state) {
    ScrollingLobby lobby;
    int drawCalls = 0;
    const int64_t before = AllocationCount();
    for (auto _ : state) {
        lobby.Frame();
        drawCalls = std::max(drawCalls, lobby.drawn.drawCalls);
    }
    state.counters["allocations"] = double(AllocationCount() - before) / double(state.iterations());
    state.counters["draw_calls"] = drawCalls;
    state.counters["vertices"] = lobby.drawn.vertices;
}
BENCHMARK(Lobby)->Unit(benchmark::kMicrosecond)->Iterations(10 * FramesThereAndBack);

void LobbyFloor(benchmark::State& state) {
    WriteVertices(state, ScrollingLobby().drawn.vertices);
}
BENCHMARK(LobbyFloor)->Unit(benchmark::kMicrosecond);

}
