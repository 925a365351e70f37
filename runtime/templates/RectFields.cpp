/*
 * Turns the JSON description of a UI rectangle into the values of a RectLayout. ReadRect turns
 * down unknown keys first, then applies the parts in a fixed order, since ReadMargin works from
 * the anchors and the pivot set before it. Parts that the JSON does not name keep what the caller
 * passed in. A fault leaves through the reader and may come after some parts have changed, so a
 * caller that wants all or nothing passes a copy.
 */
#include "runtime/templates/RectFields.h"

#include "runtime/templates/FieldTypes.h"

namespace Runtime {

namespace {

struct Anchor {
    std::string_view name;
    Vec2 min, max;
};
// Fractions of the parent with y growing upwards, so "top" has y 1. An axis stretches where min
// and max differ: "stretchTop" does so in x only.
constexpr Anchor Anchors[] = {
    {"center", {0.5f, 0.5f}, {0.5f, 0.5f}},
    {"top", {0.5f, 1}, {0.5f, 1}},
    {"bottom", {0.5f, 0}, {0.5f, 0}},
    {"left", {0, 0.5f}, {0, 0.5f}},
    {"right", {1, 0.5f}, {1, 0.5f}},
    {"topLeft", {0, 1}, {0, 1}},
    {"topRight", {1, 1}, {1, 1}},
    {"bottomLeft", {0, 0}, {0, 0}},
    {"bottomRight", {1, 0}, {1, 0}},
    {"stretch", {0, 0}, {1, 1}},
    {"stretchTop", {0, 1}, {1, 1}},
    {"stretchMiddle", {0, 0.5f}, {1, 0.5f}},
    {"stretchBottom", {0, 0}, {1, 0}},
    {"stretchLeft", {0, 0}, {0, 1}},
    {"stretchCenter", {0.5f, 0}, {0.5f, 1}},
    {"stretchRight", {1, 0}, {1, 1}},
};

// Empty for anything but an array, so callers can tell the forms apart by the count.
std::vector<float> Numbers(JsonView json, JsonReader& reader) {
    std::vector<float> numbers;
    if (json.IsArray()) ValueTraits<std::vector<float>>::Read(&numbers, json, reader);
    return numbers;
}

void ReadAnchor(RectLayout& rect, JsonView json, JsonReader& reader) {
    auto numbers = Numbers(json, reader);
    if (numbers.size() == 2) {
        rect.anchorMin = rect.anchorMax = {numbers[0], numbers[1]};
    } else if (numbers.size() == 4) {
        rect.anchorMin = {numbers[0], numbers[1]};
        rect.anchorMax = {numbers[2], numbers[3]};
    } else {
        auto* anchor = std::find_if(std::begin(Anchors), std::end(Anchors),
                                    [&](const Anchor& named) { return named.name == json.Text(); });
        // An array of another length, say three numbers, also ends here.
        if (anchor == std::end(Anchors)) reader.FailKind("an anchor like \"topLeft\" or [0, 1]", json);
        rect.anchorMin = anchor->min;
        rect.anchorMax = anchor->max;
    }
    // A stretched side follows the parent until a size or a margin says otherwise.
    if (rect.anchorMin.x != rect.anchorMax.x) rect.sizeDelta.x = 0;
    if (rect.anchorMin.y != rect.anchorMax.y) rect.sizeDelta.y = 0;
}

void ReadMargin(RectLayout& rect, JsonView json, JsonReader& reader) {
    auto sides = Numbers(json, reader);
    if (json.IsNumber()) sides.assign(4, float(json.Number()));
    if (sides.size() != 4) reader.FailKind("one number or [left, right, top, bottom]", json);
    // With low 10, high 30 and pivot 0.5 the size is -40, which is 40 less than the parent, and
    // the position is 10 - 40 * 0.5 = -10.
    auto keepAway = [](float low, float high, float pivot, float& size, float& position) {
        size = -low - high;
        position = low + size * pivot;
    };
    // On an axis that does not stretch the margin has no effect.
    if (rect.anchorMin.x != rect.anchorMax.x)
        keepAway(sides[0], sides[1], rect.pivot.x, rect.sizeDelta.x, rect.anchoredPosition.x);
    // Bottom comes before top here because the low end of y is the bottom.
    if (rect.anchorMin.y != rect.anchorMax.y)
        keepAway(sides[3], sides[2], rect.pivot.y, rect.sizeDelta.y, rect.anchoredPosition.y);
}

}

void ReadRect(RectLayout& rect, JsonView json, JsonReader& reader) {
    if (!json.IsObject()) reader.FailKind("an object", json);
    // Checked before anything is read, so a misspelt key leaves the rect unchanged.
    for (std::size_t i = 0; i < json.Count(); ++i)
        if (constexpr std::string_view keys[] = {"anchor", "pivot", "size", "margin", "position"};
            std::find(std::begin(keys), std::end(keys), json.KeyAt(i)) == std::end(keys)) {
            JsonReader::Step step(reader, json.KeyAt(i));
            reader.Fail("unknown");
        }
    // In this order whatever the file's order is: each builds on those before.
    auto read = [&](std::string_view key, auto&& action) {
        JsonReader::Step step(reader, key);
        if (json[key].Exists()) action(json[key]);
    };
    read("anchor", [&](JsonView value) { ReadAnchor(rect, value, reader); });
    read("pivot", [&](JsonView value) { ValueTraits<Vec2>::Read(&rect.pivot, value, reader); });
    read("margin", [&](JsonView value) { ReadMargin(rect, value, reader); });
    // Comes after the margin, so a size given as well replaces the one worked out there, on both
    // axes.
    read("size", [&](JsonView value) { ValueTraits<Vec2>::Read(&rect.sizeDelta, value, reader); });
    read("position", [&](JsonView value) { ValueTraits<Vec2>::Read(&rect.anchoredPosition, value, reader); });
}

}
