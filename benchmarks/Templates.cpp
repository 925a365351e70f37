/*
 * Times the copying of a popup template of 100 objects, with a floor that allocates and fills
 * similar memory directly. Popup writes the template as JSON and parses it once, outside the
 * timing, so a pass only instantiates and destroys. The floor frees its objects within the pass
 * too, which keeps the two comparable.
 */
#include "runtime/core/World.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

#include <benchmark/benchmark.h>

namespace Runtime {
namespace {

constexpr int ObjectCount = 100;

// As many fields as the usual widget has, references and text among them.
class Widget : public Component {
public:
    std::string text = "a text that needs memory of its own";
    Ref<SceneObject> label;
    Ref<Widget> next;
    Event<> onClick;
    Color color;
    Vec2 offset;
    float size = 1;
    bool flag = false;
    int order = 0;
    void Press() {}
};
// Popup's JSON sets label, next, onClick and order by the names given here.
EXPOSE(Widget, Component, text, label, next, onClick, color, offset, size, flag, order, Press)

std::unique_ptr<Template> Popup() {
    std::string json = R"({ "rect": {}, "Widget": {}, "children": [)";
    // Starts at 1 because the root is an object too: with 99 rows that makes 100. The comma is
    // left out before Row 1, and each row's "next" points to Row 1, even its own.
    for (int i = 1; i < ObjectCount; ++i)
        json += (i > 1 ? "," : "") + fmt::format(R"({{ "name": "Row {}", "rect": {{ "size": [100, {}] }},
                                "Widget": {{ "label": "#", "next": "#Row 1", "onClick": "Widget.Press", "order": {} }} }})",
                                                 i, i, i);
    std::vector<std::string> problems;
    auto popup = std::make_unique<Template>("popup", Json::Parse(json + "]}"), problems);
    // A template with problems would be measured with parts of it not as written, so it stops
    // here.
    if (!problems.empty()) throw std::logic_error(problems.front());
    return popup;
}

void CopyTemplate(benchmark::State& state) {
    World world;
    auto popup = Popup();
    for (auto _ : state)
        Instantiate(*popup).DestroyNow();
}

// The same memory, filled with the same values.
void CopyTemplateFloor(benchmark::State& state) {
    struct Object {
        std::string tag;
        Affine world;
        Vec3 position, rotation, scale;
        std::string name = "Row 10";
        std::unique_ptr<RectLayout> rect = std::make_unique<RectLayout>();
        std::vector<void*> children, components;
        std::unique_ptr<Widget> widget = std::make_unique<Widget>();
    };
    for (auto _ : state) {
        std::vector<std::unique_ptr<Object>> objects;
        for (int i = 0; i < ObjectCount; ++i) {
            // The reference stays good while the vector grows, as the object itself is on the
            // heap.
            auto& object = *objects.emplace_back(std::make_unique<Object>());
            object.components.push_back(object.widget.get());
        }
        benchmark::DoNotOptimize(objects);
    }
}

BENCHMARK(CopyTemplate);
BENCHMARK(CopyTemplateFloor);

}
}
