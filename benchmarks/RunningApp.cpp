/*
 * Runs the game's server and its client in one process and drives them frame by frame with a clock
 * that moves only when told to. The constructor brings the app to the lobby or to the privacy
 * popup; from there benchmarks give orders to the server, open machines and let time pass. Until
 * and For let the server settle in every frame, while Pass and Frame leave it alone, so Measure
 * times the app without that step.
 */
#include "benchmarks/RunningApp.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "benchmarks/Allocations.h"
#include "game/Sight.h"
#include "runtime/device/Device.h"
#include "runtime/ui/Button.h"

#include <ctime>
#include <fstream>
#include <malloc.h>
#include <unistd.h>

using namespace Runtime;

namespace {

constexpr double FrameTime = 1.0 / 60;
// At 60 frames a second this is one minute of the game's time.
constexpr int MostFrames = 3600;

}

// Time in which the thread sleeps or waits for a processor does not count. 1 s and 500,000,000 ns
// give 1000 + 500 = 1500.
double MillisecondsOfThisThread() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// The server's clock stands still, so that it has no news while frames are measured.
RunningApp::RunningApp(Place place)
    : _server({.seed = 3, .now = [now = Time::UtcNow().time_since_epoch().count()] { return now; }}) {
    Log::SetLevel(Log::Level::Error);
    _world.waitsForPending = true;
    Device::SetNetworkReachable(true);
    // Written before the client exists, because the client shows the privacy popup or goes on to
    // the lobby accordingly.
    App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, place != Place::Terms);
    if (place == Place::Terms) {
        _client.emplace(App::HostsConfig{.StaticAssets = _server.Address()});
        Until([] { return Sight::Find("PrivacyPopup"); });
        return;
    }
    Order("offer", R"({"tutorials": false})"); // they are over at this level
    Start();
    // The change is ordered once the first start has reached the lobby; the second start then
    // brings up a client that begins with it.
    Order("change", R"({"Level": 14, "Xp": -1000000000})");
    Start();
    ClearTheView();
}

void RunningApp::Start() {
    // emplace destroys a client that is still there before it builds the new one; server and world
    // stay.
    _client.emplace(App::HostsConfig{.StaticAssets = _server.Address()});
    Until([this] { return _client->IsInLobby(); });
}

void RunningApp::Order(std::string_view name, std::string_view parameters) {
    _server.Order(name, Json::Parse(parameters));
}

void RunningApp::Open(std::string_view machine) {
    auto& machines = Get<App::ISlotMachineManager>();
    machines.StartMachine(Get<App::IMachineDataManager>().GetMachineData(machine));
    Until([&] { return machines.HasMachineFullyFinishedLoading().Value(); });
}

void RunningApp::CloseMachine() {
    auto& machines = Get<App::ISlotMachineManager>();
    machines.CloseMachine().Execute();
    Until([&] { return !machines.IsInMachine().Value(); });
    ClearTheView();
}

void RunningApp::ClearTheView() {
    int frames = 0;
    // Closes whatever is open in every 30th frame, 20 times in all, and does not stop early:
    // popups can follow one another, so an empty view after one round proves nothing.
    Until([&] {
        if (++frames % 30 != 0) return false;
        Get<App::IPopupManager>().HideAll();
        Get<App::IScreenManager>().CloseCurrentActiveScreen();
        if (SceneObject* close = Sight::Find("CrmView/Close")) close->Get<Button>()->Click();
        return frames >= 600;
    });
}

void RunningApp::StopRealTime() {
    // Frame and Until divide their step by this scale, so the game still moves a sixtieth of a
    // second per frame while the unscaled clock hardly moves, by less than 2 microseconds.
    Time::SetScale(10'000);
}

void RunningApp::Pass(double seconds) {
    _time->Advance(seconds);
    _world.RunFrame();
}

void RunningApp::Frame() {
    Pass(FrameTime / Time::Scale());
    drawn = Renderer::Get().Collect();
}

void RunningApp::For(double seconds) {
    for (double lived = 0; lived < seconds; lived += FrameTime) {
        _server.Settle();
        Frame();
    }
}

void RunningApp::Until(const std::function<bool()>& holds) {
    // The condition is checked before the first frame, so nothing runs if it holds already. These
    // frames do not update drawn; only Frame does.
    for (int frames = 0; !holds(); ++frames) {
        if (frames > MostFrames) throw std::runtime_error("the app does not get there");
        _time->Advance(FrameTime / Time::Scale());
        _server.Settle();
        _world.RunFrame();
    }
}

void RunningApp::Measure(benchmark::State& state, const std::function<void()>& act) {
    int drawCalls = 0, allocatingFrames = 0;
    const int64_t before = AllocationCount();
    int64_t count = before;
    for (auto _ : state) {
        act();
        Frame();
        drawCalls = std::max(drawCalls, drawn.drawCalls);
        const int64_t now = AllocationCount();
        // exchange stores the new reading and returns the last one: 500 after 500 adds 0, 512
        // after 500 adds 1, however many allocations there were.
        allocatingFrames += std::exchange(count, now) != now;
    }
    // count is the last reading inside the loop, so the allocations made for this report are not
    // in it.
    state.counters["allocations"] = double(count - before) / double(state.iterations());
    state.counters["allocating_frames"] = double(allocatingFrames) / double(state.iterations());
    state.counters["draw_calls"] = drawCalls;
    state.counters["vertices"] = drawn.vertices;
    state.counters["megabytes"] = Megabytes() - _emptyWindow;
    if (const char* picture = std::getenv("PICTURE")) Renderer::Get().TakePicture().Save(picture);
}

double RunningApp::EmptyWindow() {
    // Measured at the first call only; later calls get the same number, however much memory is in
    // use by then.
    static const double first = Megabytes();
    return first;
}

double RunningApp::Megabytes() {
    Renderer::Get().TakePicture();
    // Hands freed heap memory back to the system, which would otherwise still count as resident.
    malloc_trim(0);
    double all = 0, resident = 0; // pages
    // The second number is the resident pages: 50,000 of 4,096 bytes give 204.8.
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * getpagesize() / 1e6;
}
