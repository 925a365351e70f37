// A second start, with everything on the device, until the lobby is ready to be drawn.
#include "app/core/session/PlayerPrefs.h"
#include "game/Client.h"
#include "runtime/assets/AssetLoader.h"
#include "runtime/core/Log.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "runtime/sound/SoundClip.h"
#include "server/core/GameServer.h"

#include <SDL2/SDL_image.h>
#include <benchmark/benchmark.h>
#include <sndfile.h>

namespace {

using namespace Runtime;

constexpr double FrameTime = 1.0 / 60;
constexpr int MostFrames = 60 * 60;
constexpr int LongestDecoded = 12; // seconds; longer sounds are decoded while they play

struct Started {
    int frames = 0;
    std::vector<std::string> pictures, sounds;
};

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
        time->Advance(FrameTime);
        server.Settle();
        world.RunFrame();
    }
    Renderer::Get().Collect();
    started.pictures = AssetLoader::Get().FilesAskedOf(*AssetReader::Of<Texture>());
    started.sounds = AssetLoader::Get().FilesAskedOf(*AssetReader::Of<SoundClip>());
    return started;
}

void Start(benchmark::State& state) {
    Server::GameServer server;
    StartOnce(server);
    for (auto _ : state)
        state.counters["frames"] = StartOnce(server).frames;
}
BENCHMARK(Start)->Unit(benchmark::kMillisecond)->UseRealTime();

void DecodeSound(const std::string& path) {
    SF_INFO info{};
    SNDFILE* sound = sf_open(path.c_str(), SFM_READ, &info);
    if (info.frames <= LongestDecoded * info.samplerate) {
        std::vector<int16_t> samples(std::size_t(info.frames * info.channels));
        benchmark::DoNotOptimize(sf_readf_short(sound, samples.data(), info.frames));
    }
    sf_close(sound);
}

// A window, and the same pictures and sounds.
void StartFloor(benchmark::State& state) {
    Server::GameServer server;
    const Started started = StartOnce(server);
    const std::string content = Assets::ContentFolder() + "/";
    for (auto _ : state) {
        World world(std::make_shared<TestTime>());
        Window window({.offscreen = true});
        for (const std::string& picture : started.pictures)
            SDL_FreeSurface(IMG_Load((content + picture).c_str()));
        for (const std::string& sound : started.sounds)
            DecodeSound(content + sound);
    }
    state.counters["pictures"] = double(started.pictures.size());
    state.counters["sounds"] = double(started.sounds.size());
}
BENCHMARK(StartFloor)->Unit(benchmark::kMillisecond)->UseRealTime();

}
