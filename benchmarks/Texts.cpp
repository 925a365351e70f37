/*
 * Measures a frame in which 10 of 100 texts show a new number, from setting the text to the
 * collected draw list. The floor has Pango alone lay out as many numbers, without a scene or any
 * drawing. Both count up in the same steps, so they format the same kind of text.
 */
#include "benchmarks/Allocations.h"
#include "runtime/draw/Renderer.h"
#include "runtime/text/Text.h"

#include <benchmark/benchmark.h>
#include <charconv>
#include <pango/pangocairo.h>

namespace Runtime {
namespace {

constexpr int TextCount = 100, Rolling = 10;

// "12,345,678", without an allocation, for both sides alike.
struct RollingNumber {
    // Room for the longest positive value, 19 digits and 6 commas. Next returns a view into this
    // buffer, which the next call overwrites.
    char text[32];
    std::string_view Next(int64_t value) {
        char digits[24];
        auto end = std::to_chars(digits, std::end(digits), value).ptr;
        char* out = text;
        for (char* d = digits; d != end; ++d) {
            *out++ = *d;
            // A comma follows when the digits still to come are a multiple of three: in 12345678
            // after the 2, with six left, and after the 5. The second condition keeps one from the
            // end, where none are left.
            if ((end - d - 1) % 3 == 0 && d + 1 != end) *out++ = ',';
        }
        return {text, std::size_t(out - text)};
    }
};

void Texts(benchmark::State& state) {
    World world;
    std::vector<Text*> texts;
    for (int i = 0; i < TextCount; ++i) {
        auto& text = SceneObject::Create("Text").Add<Text>();
        text.Object().SetRect({.sizeDelta = {300, 60}});
        text.SetText("Collect bonus");
        text.SetStyle("amount"); // with outline and shadow
        texts.push_back(&text);
    }
    int64_t value = 10'000'000;
    RollingNumber number;
    auto frame = [&] {
        // Each text takes the next value, so the ten differ and a frame adds 123,470; the other 90
        // stay as they are.
        for (int i = 0; i < Rolling; ++i)
            texts[std::size_t(i)]->SetText(number.Next(value += 12'347));
        world.RunFrame();
        benchmark::DoNotOptimize(Renderer::Get().Collect());
    };
    for (int i = 0; i < 100; ++i) // until every digit has been everywhere
        frame();
    auto before = AllocationCount();
    for (auto _ : state)
        frame();
    // Divided by the passes, so this is the average for one frame.
    state.counters["allocations"] =
        benchmark::Counter(double(AllocationCount() - before), benchmark::Counter::kAvgIterations);
    state.counters["draw_calls"] = Renderer::Get().Collect().drawCalls;
}
BENCHMARK(Texts)->Unit(benchmark::kMicrosecond);

void TextsFloor(benchmark::State& state) {
    auto* context = pango_font_map_create_context(pango_cairo_font_map_get_default());
    auto* font = pango_font_description_from_string("sans 36");
    std::vector<PangoLayout*> layouts;
    for (int i = 0; i < Rolling; ++i) {
        layouts.push_back(pango_layout_new(context));
        pango_layout_set_font_description(layouts.back(), font);
    }
    int64_t value = 10'000'000;
    RollingNumber number;
    for (auto _ : state)
        for (auto* layout : layouts) {
            auto text = number.Next(value += 12'347);
            pango_layout_set_text(layout, text.data(), int(text.size()));
            int width, height;
            // Pango puts off the layout until something asks for it. Without this the loop would
            // time little more than storing the text.
            pango_layout_get_size(layout, &width, &height);
            benchmark::DoNotOptimize(width);
        }
}
BENCHMARK(TextsFloor)->Unit(benchmark::kMicrosecond);

}
}
