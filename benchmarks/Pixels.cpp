// What filling the screen costs, in processor time of the whole process: without a graphics card that is who fills it.
#include "benchmarks/RunningApp.h"
#include "runtime/draw/SpriteRenderer.h"

namespace {

using namespace Runtime;
using Place = RunningApp::Place;

void DrawFrames(benchmark::State& state) {
    Renderer::Get().drawsOffscreenFrames = true;
    constexpr int Uploads = 30; // and what the driver compiles, one thing a frame
    for (int frame = 0; frame < Uploads; ++frame)
        World::Get().RunFrame();
    for (auto _ : state)
        World::Get().RunFrame();
}

void Pixels(benchmark::State& state, Place place, std::string_view machine) {
    RunningApp app(place);
    if (!machine.empty()) app.Open(machine);
    if (!machine.empty()) app.ClearTheView();
    app.StopRealTime();
    app.For(2);
    state.counters["layers"] = Renderer::Get().Layers();
    DrawFrames(state);
}

// The finished picture.
void PixelsFloor(benchmark::State& state) {
    World world;
    Window window({.offscreen = true, .samples = 0});
    const Picture finished(1920, 1080, Color::White());
    SceneObject::Create("Picture").Add<SpriteRenderer>().SetSprite(
        Sprite::Whole(Texture::Create(finished.width, finished.height, finished.rgba)));
    DrawFrames(state);
}

constexpr auto Milli = benchmark::kMillisecond;
BENCHMARK_CAPTURE(Pixels, , Place::Lobby, "")->Name("LobbyPixels")->Unit(Milli)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(Pixels, , Place::Lobby, "MoonVault")->Name("MachinePixels")->Unit(Milli)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(Pixels, , Place::Terms, "")->Name("TermsPixels")->Unit(Milli)->MeasureProcessCPUTime();
BENCHMARK(PixelsFloor)->Unit(Milli)->MeasureProcessCPUTime();

}
