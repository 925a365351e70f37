// A frame of five reels that spin, without the drawing itself. (Sprites has the floor: a loop that writes vertices.)
#include "benchmarks/Allocations.h"
#include "engine/core/definition/DefinitionReader.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/ClassicReel.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "runtime/data/Json.h"
#include "runtime/draw/Renderer.h"

#include <benchmark/benchmark.h>

namespace {

using namespace KVR::SlotEngine::Client;

constexpr auto Definition =
    R"({"global_definitions": {"game_name": "MoonVault"}, "game_modes": {"main": {"type": "slot",
    "game_definition": {"number_of_reels": 5, "reel_symbol_heights": [3, 3, 3, 3, 3], "reel_spin_speeds": [44000],
        "paytable": {"symbol_list": {"A": {"path": "ace"}, "B": {"path": "crown"}, "C": {"path": "emerald"},
                                     "D": {"path": "jack"}, "E": {"path": "king"}, "F": {"path": "ruby"}}}}}}})";
constexpr Vec2 Cell{2.5f, 2.4f};

// Five reels made of the engine's own classes, already told to spin when the constructor is done.
// From then on Frame is the only step needed.
struct SpinningReels {
    SpinningReels() {
        Assets::AddBundles(Assets::ContentFolder());
        auto& engine = SceneObject::Create("engine");
        engine.SetTag("SignalManager");
        engine.Add<AddressablesManager>();
        engine.Add<SignalManager>();
        auto& pool = engine.Add<SymbolPoolManager>();
        auto definition = SDF::ReadDefinition(JsonDocument(Definition));
        // Creating the pool is a routine that goes on only while the world runs frames, so they
        // are run here until it is done. The reels below take their symbols from the finished
        // pool.
        auto loading = StartRoutine(engine, pool.CreatePool(definition, "MoonVault", {}));
        while (loading.IsRunning())
            world.RunFrame();
        auto& game = *definition->Definition<SDF::SlotGameDefinition>("main");
        for (int i = 0; i < game.number_of_reels; ++i) {
            auto& reel = SceneObject::Create("Reel", &SceneObject::Create("Container")).Add<ClassicReel>();
            // Centres the five reels around 0: i - 2 runs from -2 to 2, which puts them at x = -5,
            // -2.5, 0, 2.5 and 5.
            reel.Object().Parent()->SetPosition({Cell.x * float(i - 2), 4.8f});
            reel.Initialize(i, game, pool);
            auto strip = DisplayStrip::Shuffled("ABCDEF");
            // Six symbols, twice the three that the definition gives as the height of a reel, one
            // cell below the other: y runs from 0 down to -12.
            for (int row = 0; row < 6; ++row) {
                auto& symbol = *pool.GetSymbolObject("main", strip.Next());
                symbol.SetParent(&reel.Object(), false);
                symbol.SetActive(true);
                symbol.SetLocalPosition({0, -Cell.y * float(row)});
            }
            reel.InitializeReelsSpinMode("main", Cell, &strip);
            reel.SetState(Reel::STARTING);
            reel.Spin();
        }
    }
    // The clock moves by a fixed sixtieth of a second however long the frame really took, so the
    // reels turn equally far in each measured frame.
    void Frame() {
        time->Advance(1.0 / 60);
        world.RunFrame();
        Renderer::Get().Collect();
    }

    // Must stay above world: members are initialized in the order of their declaration, and world
    // is given this clock.
    std::shared_ptr<TestTime> time = std::make_shared<TestTime>();
    World world{time};
};

void Reels(benchmark::State& state) {
    SpinningReels reels;
    for (int i = 0; i < 200; ++i) // at full speed
        reels.Frame();
    // Read after the 200 frames, so that what loading and starting allocate is left out.
    const int64_t before = AllocationCount();
    for (auto _ : state)
        reels.Frame();
    // An average over the measured frames: 30 allocations in 1,000 frames show as 0.03. The count
    // covers every thread, not just this one.
    state.counters["allocations"] = double(AllocationCount() - before) / double(state.iterations());
}
BENCHMARK(Reels)->Unit(benchmark::kMicrosecond);

}
