/*
 * Measures a frame of moving sprites in two stages, each beside a floor that does only the bare
 * work. Machine builds the scene in a World of its own, and its Spin moves the symbols before each
 * frame is run. Sprites stops at the collected draw list and compares with a loop that writes
 * vertices; SpritesDrawn goes on to an offscreen window and compares with handing over a finished
 * list.
 */
#include "benchmarks/Allocations.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/SpriteMask.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/draw/Window.h"

#include <benchmark/benchmark.h>

namespace {

using namespace Runtime;

constexpr int Reels = 20, SymbolsPerReel = 100, SpriteCount = Reels * SymbolsPerReel;

// The sprites and masks of a machine share the one texture made here, so no change of texture can
// split their draw calls.
std::shared_ptr<Sprite> Symbol() {
    Picture white(64, 64, Color::White());
    return Sprite::Whole(Texture::Create(64, 64, white.rgba));
}

// 2,000 sprites in a tree, of which a quarter shows inside masks only.
struct Machine {
    Machine() {
        auto symbol = Symbol();
        for (int reel = 0; reel < Reels; ++reel) {
            auto& parent = SceneObject::Create("reel");
            parent.SetPosition({float(reel) - Reels / 2.0f, 0});
            // Reels 0, 4, 8, 12 and 16: five masks, with 500 sprites inside them.
            bool masked = reel % 4 == 0;
            if (masked) parent.Add<SpriteMask>().SetSprite(symbol);
            for (int i = 0; i < SymbolsPerReel; ++i) {
                auto& sprite = SceneObject::Create("symbol", &parent).Add<SpriteRenderer>();
                sprite.SetSprite(symbol);
                sprite.SetOrder(masked ? 1 : 0);
                if (masked) sprite.SetMaskMode(MaskMode::Inside);
                symbols.push_back(&sprite.Object());
            }
        }
    }
    void Spin() {
        ++frame;
        // The symbols were added reel by reel, so i % 100 is the place within a reel. Each frame
        // lifts a symbol by 0.1, from -5 up to 4.9 and then back to the bottom: in frame 1 symbol
        // 0 is at -4.9 and symbol 99 at -5. As each one moves, no position can be kept from the
        // frame before.
        for (int i = 0; i < SpriteCount; ++i)
            symbols[std::size_t(i)]->SetLocalPosition({0, float((frame + i) % SymbolsPerReel) * 0.1f - 5});
    }

    // As a member it is constructed before the constructor's body runs, so the world is there when
    // the objects are created.
    World world;
    std::vector<SceneObject*> symbols;
    int frame = 0;
};

void Sprites(benchmark::State& state) {
    Machine machine;
    Renderer::Statistics drawn;
    auto frame = [&] {
        machine.Spin();
        machine.world.RunFrame();
        drawn = Renderer::Get().Collect();
    };
    frame(); // makes room
    const int64_t before = AllocationCount();
    for (auto _ : state)
        frame();
    state.counters["allocations"] = double(AllocationCount() - before);
    state.counters["draw_calls"] = drawn.drawCalls;
}
BENCHMARK(Sprites)->Unit(benchmark::kMicrosecond);

// A plain loop that writes the same vertices.
void SpritesFloor(benchmark::State& state) {
    struct Placed {
        Affine toWorld;
        Vec2 size{0.64f, 0.64f}, uvMin, uvMax{1, 1};
        uint32_t color = ~0u;
    };
    std::vector<Placed> sprites(SpriteCount);
    std::vector<Vertex> vertices(SpriteCount * 4);
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        Vertex* out = vertices.data();
        for (int i = 0; i < SpriteCount; ++i, out += 4) {
            Placed& sprite = sprites[std::size_t(i)];
            // The same places as in Machine: the whole-number division gives the reel, so sprite
            // 250 is in reel 2 at x = -8, and in frame 1 at y = 5.1 - 5 = 0.1.
            sprite.toWorld.tx = float(i / SymbolsPerReel) - Reels / 2.0f;
            sprite.toWorld.ty = float((frame + i) % SymbolsPerReel) * 0.1f - 5;
            Vec2 low = sprite.size * -0.5f, high = sprite.size * 0.5f;
            auto corner = [&](Vertex& vertex, float x, float y, float u, float v) {
                Vec2 place = sprite.toWorld.Apply(Vec2{x, y});
                vertex = {place.x, place.y, u, v, sprite.color, 0};
            };
            // From the lower left corner around counterclockwise. v grows downwards in the
            // picture, so the lower corners take uvMax.y.
            corner(out[0], low.x, low.y, sprite.uvMin.x, sprite.uvMax.y);
            corner(out[1], high.x, low.y, sprite.uvMax.x, sprite.uvMax.y);
            corner(out[2], high.x, high.y, sprite.uvMax.x, sprite.uvMin.y);
            corner(out[3], low.x, high.y, sprite.uvMin.x, sprite.uvMin.y);
        }
        benchmark::DoNotOptimize(vertices.data());
        // Together with the line above this makes the compiler really write the vertices, which
        // nobody reads.
        benchmark::ClobberMemory();
    }
}
BENCHMARK(SpritesFloor)->Unit(benchmark::kMicrosecond);

// The same frame with its drawing.
void SpritesDrawn(benchmark::State& state) {
    Window window({.width = 64, .height = 64, .offscreen = true});
    Machine machine;
    Renderer::Get().drawsOffscreenFrames = true;
    for (auto _ : state) {
        machine.Spin();
        machine.world.RunFrame();
    }
}
// Measured by the clock on the wall, since what a graphics driver or card does elsewhere is not in
// this thread's CPU time.
BENCHMARK(SpritesDrawn)->Unit(benchmark::kMicrosecond)->UseRealTime();

// The vertices of one such frame, handed to OpenGL again and again.
void SpritesDrawnFloor(benchmark::State& state) {
    Window window({.width = 64, .height = 64, .offscreen = true});
    Machine machine;
    machine.Spin();
    machine.world.RunFrame();
    // Collected once, before the timing: the loop hands over this same list, so neither moving nor
    // collecting is in the figure.
    Renderer::Get().Collect();
    const Color black = Color::Black();
    for (auto _ : state) {
        Gpu::Current()->Draw(Renderer::Get().Collected(), Camera::MainView(), nullptr, &black);
        window.Present();
    }
}
BENCHMARK(SpritesDrawnFloor)->Unit(benchmark::kMicrosecond)->UseRealTime();

}
