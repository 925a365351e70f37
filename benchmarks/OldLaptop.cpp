// The game on an old laptop: 1366 x 768, no graphics card, and two slow cores if it is started as `taskset -c 0,1
// ./bench OldLaptop`. A frame takes three times as long there as on the machine that this is measured on, and the
// game's clock passes accordingly.
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "benchmarks/RunningApp.h"
#include "game/Sight.h"

#include <algorithm>
#include <chrono>

namespace {

using namespace Runtime;
using Clock = std::chrono::steady_clock;

constexpr double Slower = 3;

// What was ordered, then a spin, and what it brings.
struct View {
    std::string_view machine = "", order = "", parameters = "{}";
    bool spins = false;
    std::string_view waitsFor = "";
    double after = 0; // seconds
};

void OldLaptop(benchmark::State& state, const View& view) {
    constexpr double Seconds = 8;
    for (auto _ : state) {
        RunningApp app;
        Screen::SetSize({1366, 768});
        if (!view.machine.empty()) app.Open(view.machine);
        app.ClearTheView();
        app.For(10); // what nobody sees has been put away by then
        if (!view.order.empty()) app.Order(view.order, view.parameters);
        if (view.spins) app.Get<App::SlotEngineController>().SpinClck();
        for (int tenths = 0; !view.waitsFor.empty() && !Sight::Find(view.waitsFor); ++tenths) {
            if (tenths > 600) throw std::runtime_error("it does not come");
            app.For(0.1);
        }
        app.For(view.after);
        World::Get().waitsForPending = false;
        Renderer::Get().drawsOffscreenFrames = true;
        for (int i = 0; i < 60; ++i) // the first pictures reach the card, and the driver compiles one thing each
            app.Pass(1e-4);

        std::vector<double> frames;
        const std::clock_t before = std::clock();
        for (double lived = 0, frame = 0; lived < Seconds; lived += frame) {
            const auto start = Clock::now();
            app.Pass(frame);
            frame = std::max(std::chrono::duration<double>(Clock::now() - start).count() * Slower, 1.0 / 60);
            frames.push_back(frame);
        }
        const double work = double(std::clock() - before) / CLOCKS_PER_SEC * 1e3;
        std::ranges::sort(frames);
        state.counters["frames_a_second"] = double(frames.size()) / Seconds;
        state.counters["work_a_frame"] = work / double(frames.size());
        state.counters["work_a_second"] = work / Seconds;
        state.counters["long_frame"] = frames[frames.size() * 19 / 20] * 1e3;
    }
}

#define OLD_LAPTOP(name, ...)                                                                                          \
    BENCHMARK_CAPTURE(OldLaptop, name, View{__VA_ARGS__})->Unit(benchmark::kMillisecond)->Iterations(1)
OLD_LAPTOP(Lobby);
OLD_LAPTOP(Machine, "MoonVault");
OLD_LAPTOP(Spin, "MoonVault", "withhold", "{}", true, "", 1);
OLD_LAPTOP(LevelUp, "MoonVault", "levelUp", "{}", false, "Beat/Collect");
OLD_LAPTOP(FreeSpins, "MoonVault", "round", R"({"kind": "free_spins"})", true, "Go/Button");
OLD_LAPTOP(HoldAndSpin, "Wyrmhoard", "round", R"({"kind": "respins"})", true, "Go/Button");
OLD_LAPTOP(BigWin, "MoonVault", "round", R"({"kind": "big"})", true, "BigWin");

}
