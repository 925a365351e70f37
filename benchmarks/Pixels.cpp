// What filling the screen costs, in processor time of the whole process: without a graphics card that is who fills it.
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/data/MachineDataManager.h"
#include "benchmarks/RunningApp.h"
#include "runtime/draw/SpriteRenderer.h"

#include <thread>

namespace {

using namespace Runtime;
using Place = RunningApp::Place;

void DrawFrames(benchmark::State& state, const std::function<void()>& frame) {
    Renderer::Get().drawsOffscreenFrames = true;
    for (int i = 0; i < 30; ++i) // in which pictures are uploaded, and the driver compiles one thing each
        frame();
    for (auto _ : state)
        frame();
}

enum class Reels { Rest, Turn };

void Pixels(benchmark::State& state, Place place, std::string_view machine, Reels reels) {
    RunningApp app(place);
    if (!machine.empty()) app.Open(machine);
    if (!machine.empty()) app.ClearTheView();
    app.StopRealTime();
    app.For(2);
    if (reels == Reels::Turn) {
        app.Order("withhold"); // the answer; the spin would be given up after 20 seconds
        app.Get<App::SlotEngineController>().SpinClck();
        app.For(2);
    }
    state.counters["layers"] = Renderer::Get().Layers();
    DrawFrames(state, [&] { app.Frame(); });
}

// The finished picture, another one in each frame.
void PixelsFloor(benchmark::State& state) {
    World world;
    Window window({.offscreen = true, .samples = 0});
    const Picture finished(1920, 1080, Color::White());
    auto& shown = SceneObject::Create("Picture").Add<SpriteRenderer>();
    auto add = [&] { return Sprite::Whole(Texture::Create(finished.width, finished.height, finished.rgba)); };
    std::shared_ptr<Sprite> now = add(), next = add();
    DrawFrames(state, [&] {
        std::swap(now, next);
        shown.SetSprite(now);
        world.RunFrame();
    });
}

// From the tap on a machine's tile until it is played, and back to the lobby, as players see it: loading goes on beside
// the frames, each of which is drawn. The counters are in milliseconds: the longest frame, and the longest work of the
// thread that draws, which others on this machine lengthen less.
void OpeningFrames(benchmark::State& state, std::string_view machine) {
    using namespace std::chrono;
    constexpr duration<double, std::milli> FrameTime(1000. / 60);
    constexpr int FramesToLook = 300; // some seconds: what nobody sees has been put away by then
    double longestFrame = 0, longestWork = 0;
    auto play = [&](RunningApp& app, const std::function<void()>& tap, const std::function<bool()>& holds) {
        for (int frame = 0, left = FramesToLook; left > 0; ++frame) {
            const auto begin = steady_clock::now();
            const double work = MillisecondsOfThisThread();
            if (frame == 0) tap();
            app.Frame();
            longestWork = std::max(longestWork, MillisecondsOfThisThread() - work);
            longestFrame = std::max(longestFrame, duration<double, std::milli>(steady_clock::now() - begin).count());
            if (holds()) --left;
            std::this_thread::sleep_until(begin + duration_cast<nanoseconds>(FrameTime));
        }
    };
    for (auto _ : state) {
        RunningApp app;
        app.For(3);
        World::Get().waitsForPending = false;
        Renderer::Get().drawsOffscreenFrames = true;
        for (int i = 0; i < 60; ++i) // the lobby's pictures reach the card
            World::Get().RunFrame();
        auto& machines = app.Get<App::ISlotMachineManager>();
        const int64_t id = app.Get<App::IMachineDataManager>().GetMachineData(machine)->Id;
        play(
            app, [&] { machines.MachineWaitingToOpen().Set(id); },
            [&] { return machines.HasMachineFullyFinishedLoading().Value(); });
        play(
            app, [&] { machines.CloseMachine().Execute(); }, [&] { return !machines.IsInMachine().Value(); });
        World::Get().waitsForPending = true;
    }
    state.counters["longest_frame"] = longestFrame;
    state.counters["longest_work"] = longestWork;
}

constexpr auto Milli = benchmark::kMillisecond;
BENCHMARK_CAPTURE(OpeningFrames, MoonVault, "MoonVault")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, Tidewhisper, "Tidewhisper")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, OwlwickHollow, "OwlwickHollow")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, FuseGulch, "FuseGulch")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, CinderOrchard, "CinderOrchard")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, Wyrmhoard, "Wyrmhoard")->Unit(Milli)->Iterations(1);
#define PIXELS(name, ...) BENCHMARK_CAPTURE(Pixels, , __VA_ARGS__)->Name(name)->Unit(Milli)->MeasureProcessCPUTime()
PIXELS("LobbyPixels", Place::Lobby, "", Reels::Rest);
PIXELS("MachinePixels", Place::Lobby, "MoonVault", Reels::Rest);
PIXELS("SpinPixels", Place::Lobby, "MoonVault", Reels::Turn);
PIXELS("TermsPixels", Place::Terms, "", Reels::Rest);
BENCHMARK(PixelsFloor)->Unit(Milli)->MeasureProcessCPUTime();

}
