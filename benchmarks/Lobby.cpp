// What a frame of the lobby costs while its strip scrolls, and one in which a view opens: all but the drawing itself.
#include "app/ui/ViewSample.h"
#include "benchmarks/RunningApp.h"
#include "benchmarks/WriteVertices.h"
#include "runtime/ui/ScrollView.h"

namespace {

using namespace Runtime;

constexpr int FramesThereAndBack = 240;

class ScrollingLobby : public RunningApp {
public:
    ScrollingLobby() {
        StopRealTime();
        for (int i = 0; i < 12 * FramesThereAndBack; ++i) { // until the promo boxes have shown all of their pages
            Scroll();
            Frame();
        }
    }
    void Scroll() {
        _strip->SetHorizontalPosition(0.5f - 0.5f * std::cos(2 * Pi * float(++_frame) / FramesThereAndBack));
    }

private:
    Ref<ScrollView> _strip = Scene::FindByName("AllPanel")->Get<ScrollView>();
    int _frame = 0;
};

void Lobby(benchmark::State& state) {
    ScrollingLobby lobby;
    lobby.Measure(state, [&] { lobby.Scroll(); });
}
BENCHMARK(Lobby)->Unit(benchmark::kMicrosecond)->Iterations(10 * FramesThereAndBack);

void LobbyFloor(benchmark::State& state) {
    static const int vertices = ScrollingLobby().drawn.vertices; // it is run several times
    WriteVertices(state, vertices);
}
BENCHMARK(LobbyFloor)->Unit(benchmark::kMicrosecond);

// Each view for the first time in its app: its counter is the longest frame on the main thread, in milliseconds.
void OpenViews(benchmark::State& state) {
    const char* wanted = std::getenv("VIEW");
    for (auto _ : state)
        for (auto& [view, sample] : App::ViewSample::All()) {
            if (wanted && view != wanted) continue;
            RunningApp app;
            app.StopRealTime();
            app.For(0.5);
            double longest = 0;
            for (int frame = 0; frame < 120; ++frame) {
                const double start = MillisecondsOfThisThread();
                if (frame == 0) sample.show(app.Get<Container>());
                app.Frame();
                longest = std::max(longest, MillisecondsOfThisThread() - start);
            }
            state.counters[std::string(view)] = longest;
        }
}
BENCHMARK(OpenViews)->Unit(benchmark::kSecond)->Iterations(1);

}
