/*
 * Builds a scroll view of rows of buttons under a mask, moves it a little before each frame and
 * measures the frame with its collecting. The pointer is placed once and then rests, so it is the
 * buttons that move below it. Frames before the loop let storage grow, and the allocations counted
 * are those from the loop on.
 */
#include "benchmarks/Allocations.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Layout.h"
#include "runtime/ui/Mask.h"
#include "runtime/ui/ScrollView.h"

#include <benchmark/benchmark.h>

namespace {

using namespace Runtime;

constexpr int Rows = 60, Cells = 5;

SceneObject& Add(SceneObject& parent, Vec2 size) {
    SceneObject& object = SceneObject::Create("element", &parent);
    object.SetRect({.sizeDelta = size});
    return object;
}

// A list of 300 buttons in rows, that glides below a resting mouse: layout, touch, order and vertices.
void Interface(benchmark::State& state) {
    World world;
    SceneObject& canvas = SceneObject::Create("canvas");
    canvas.Add<Canvas>();
    SceneObject& view = Add(canvas, {800, 600});
    view.Add<Image>();
    view.Add<RectMask>();
    SceneObject& list = Add(view, {800, 100});
    list.Add<VerticalLayout>().SetSpacing(10);
    // Each row takes its height of 100 and a spacing of 10, so 60 rows make 6600.
    list.SetSize({800, Rows * 110});
    for (int row = 0; row < Rows; ++row) {
        SceneObject& cells = Add(list, {800, 100});
        cells.Add<HorizontalLayout>().SetSpacing(10);
        for (int cell = 0; cell < Cells; ++cell) {
            SceneObject& button = Add(cells, {140, 90});
            button.Add<Image>();
            button.Add<Button>();
        }
    }
    auto& scroll = view.Add<ScrollView>();
    scroll.SetContent(list);
    PostWindowEvent({.kind = WindowEvent::Kind::PointerMove, .position = {960, 540}});
    int frames = 0;
    auto frame = [&] {
        // Goes from 0.01 to 0.99 and then jumps back to 0, every 100 frames.
        scroll.SetVerticalPosition(float(++frames % 100) / 100);
        world.RunFrame();
        Renderer::Get().Collect();
    };
    // One full round of positions, so each has been shown before counting starts.
    for (int i = 0; i < 100; ++i)
        frame(); // makes room
    const int64_t before = AllocationCount();
    for (auto _ : state)
        frame();
    state.counters["allocations"] = double(AllocationCount() - before);
}
BENCHMARK(Interface)->Unit(benchmark::kMicrosecond);

}
