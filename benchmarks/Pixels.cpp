// What filling the screen costs, in processor time of the whole process: without a graphics card that is who fills it.
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/data/MachineDataManager.h"
#include "benchmarks/RunningApp.h"
#include "engine/core/api/Engine.h"
#include "game/Sight.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/ui/Button.h"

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

// Frames as players see them: each is drawn, and loading goes on beside them. The counters are in milliseconds: the
// longest frame, and the longest work of the thread that draws, which others on this machine lengthen less.
class SeenFrames {
public:
    explicit SeenFrames(RunningApp& app) : _app(app) {
        World::Get().waitsForPending = false;
        Renderer::Get().drawsOffscreenFrames = true;
        for (int i = 0; i < 60; ++i) // the first pictures reach the card
            World::Get().RunFrame();
    }
    ~SeenFrames() { World::Get().waitsForPending = true; }

    // Until that holds, and some seconds more: what nobody sees has been put away by then.
    void Play(const std::function<void()>& tap, const std::function<bool()>& holds) {
        using namespace std::chrono;
        constexpr duration<double, std::milli> FrameTime(1000. / 60);
        constexpr int FramesToLook = 300;
        for (int frame = 0, left = FramesToLook; left > 0; ++frame) {
            const auto begin = steady_clock::now();
            const double work = MillisecondsOfThisThread();
            if (frame == 0) tap();
            _app.Frame();
            _longestWork = std::max(_longestWork, MillisecondsOfThisThread() - work);
            _longestFrame = std::max(_longestFrame, duration<double, std::milli>(steady_clock::now() - begin).count());
            if (holds()) --left;
            std::this_thread::sleep_until(begin + duration_cast<nanoseconds>(FrameTime));
        }
    }
    void Tell(benchmark::State& state) const {
        state.counters["longest_frame"] = _longestFrame;
        state.counters["longest_work"] = _longestWork;
    }

private:
    RunningApp& _app;
    double _longestFrame = 0, _longestWork = 0;
};

// From the tap on a machine's tile until it is played, and back to the lobby.
void OpeningFrames(benchmark::State& state, std::string_view machine) {
    for (auto _ : state) {
        RunningApp app;
        app.For(3);
        SeenFrames frames(app);
        auto& machines = app.Get<App::ISlotMachineManager>();
        const int64_t id = app.Get<App::IMachineDataManager>().GetMachineData(machine)->Id;
        frames.Play([&] { machines.MachineWaitingToOpen().Set(id); },
                    [&] { return machines.HasMachineFullyFinishedLoading().Value(); });
        frames.Play([&] { machines.CloseMachine().Execute(); }, [&] { return !machines.IsInMachine().Value(); });
        frames.Tell(state);
    }
}

// The spin that wins free spins, until they have begun, and from their summary to the main game.
void FreeSpinFrames(benchmark::State& state, std::string_view machine) {
    auto isInMain = [] { return KVR::SlotEngine::Client::ShownMode() == "main"; };
    auto button = [] { return Sight::Find("Go/Button"); }; // of a popup
    auto close = [&] { button()->Get<Button>()->Click(); };
    for (auto _ : state) {
        RunningApp app;
        app.Open(machine);
        app.ClearTheView();
        app.For(10); // what nobody sees has been put away by then
        SeenFrames frames(app);
        app.Order("round", R"({"kind": "free_spins"})");
        frames.Play([&] { app.Get<App::SlotEngineController>().SpinClck(); }, button);
        frames.Play(close, [&] { return !isInMain(); });
        Renderer::Get().drawsOffscreenFrames = false;
        while (!button())
            app.For(0.5);
        Renderer::Get().drawsOffscreenFrames = true;
        frames.Play(close, isInMain);
        frames.Tell(state);
    }
}

// From the tap on a button of the lobby.
void ViewFrames(benchmark::State& state, std::string_view button) {
    for (auto _ : state) {
        RunningApp app;
        app.For(10); // what nobody sees has been put away by then
        SeenFrames frames(app);
        frames.Play([&] { Sight::Find(button)->Get<Button>()->Click(); }, [] { return true; });
        frames.Tell(state);
    }
}

constexpr auto Milli = benchmark::kMillisecond;
BENCHMARK_CAPTURE(OpeningFrames, MoonVault, "MoonVault")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, Tidewhisper, "Tidewhisper")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, OwlwickHollow, "OwlwickHollow")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, FuseGulch, "FuseGulch")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, CinderOrchard, "CinderOrchard")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(OpeningFrames, Wyrmhoard, "Wyrmhoard")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(FreeSpinFrames, MoonVault, "MoonVault")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(FreeSpinFrames, Wyrmhoard, "Wyrmhoard")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(ViewFrames, BlastButton, "BlastButton")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(ViewFrames, DailyRushButton, "DailyRushButton")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(ViewFrames, ProfilePhoto, "ProfilePhoto")->Unit(Milli)->Iterations(1);
BENCHMARK_CAPTURE(ViewFrames, WhatsHotButton, "WhatsHotButton")->Unit(Milli)->Iterations(1);
#define PIXELS(name, ...) BENCHMARK_CAPTURE(Pixels, , __VA_ARGS__)->Name(name)->Unit(Milli)->MeasureProcessCPUTime()
PIXELS("LobbyPixels", Place::Lobby, "", Reels::Rest);
PIXELS("MachinePixels", Place::Lobby, "MoonVault", Reels::Rest);
PIXELS("SpinPixels", Place::Lobby, "MoonVault", Reels::Turn);
PIXELS("TermsPixels", Place::Terms, "", Reels::Rest);
BENCHMARK(PixelsFloor)->Unit(Milli)->MeasureProcessCPUTime();

}
