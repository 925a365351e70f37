/*
 * Converts the engine's value types between JSON and their C++ form: vectors, colours, curves,
 * easings, gradients and component classes. The larger types build on the smaller: Easing and
 * ValueOrCurve hand their keys to Curve, and Gradient hands its colours to Color. Several readers
 * accept short forms, and the writers choose one form that the readers take back. Lists of keys
 * and stops are built aside and moved into the value once they are complete.
 */
#include "runtime/templates/FieldTypes.h"

#include <fmt/format.h>

#include <charconv>

namespace Runtime {

namespace {

float NumberAt(JsonView list, std::size_t index, JsonReader& reader) {
    // Adds the index to the reader's path, so that an error names the element and not just the
    // list.
    JsonReader::Step step(reader, index);
    return float(Values::ReadNumber(list[index], reader));
}

Json ListOf(std::initializer_list<float> numbers) {
    Json list = Json::Array();
    for (float number : numbers)
        list.Add(Json::OfFloat(number));
    return list;
}

// Without tangents a key is passed in the direction from its neighbour before to the one after.
void Smooth(std::vector<Curve::Key>& keys, const std::vector<bool>& given) {
    // For keys (0, 0), (1, 1), (2, 4) the middle slope is (4 - 0) / (2 - 0) = 2. A key at either
    // end stands in for its absent neighbour, so the first gets 1 and the last 3. A lone key, or
    // neighbours at the same time, gets 0, which avoids a division by zero.
    for (std::size_t i = 0; i < keys.size(); ++i) {
        if (given[i]) continue;
        auto& before = keys[i ? i - 1 : i];
        auto& after = keys[std::min(i + 1, keys.size() - 1)];
        float time = after.time - before.time;
        keys[i].inTangent = keys[i].outTangent = time > 0 ? (after.value - before.value) / time : 0;
    }
}

}

void ValueTraits<Vec2>::Read(void* value, JsonView json, JsonReader& reader) {
    Vec2& v = *static_cast<Vec2*>(value);
    // One number sets both parts: 2 means [2, 2].
    if (json.IsNumber())
        v.x = v.y = float(json.Number());
    else if (json.IsArray() && json.Count() == 2)
        v = {NumberAt(json, 0, reader), NumberAt(json, 1, reader)};
    else
        reader.FailKind("[x, y]", json);
}
bool ValueTraits<Vec2>::Write(const void* value, Json& out, JsonMembers) {
    auto& v = *static_cast<const Vec2*>(value);
    out = ListOf({v.x, v.y});
    return true;
}

void ValueTraits<Vec3>::Read(void* value, JsonView json, JsonReader& reader) {
    Vec3& v = *static_cast<Vec3*>(value);
    // A list of two numbers sets x and y and keeps the z that the value already has, while a
    // single number sets all three.
    if (json.IsNumber())
        v.x = v.y = v.z = float(json.Number());
    else if (json.IsArray() && (json.Count() == 2 || json.Count() == 3))
        v = {NumberAt(json, 0, reader), NumberAt(json, 1, reader), json.Count() == 3 ? NumberAt(json, 2, reader) : v.z};
    else
        reader.FailKind("[x, y, z]", json);
}
bool ValueTraits<Vec3>::Write(const void* value, Json& out, JsonMembers) {
    auto& v = *static_cast<const Vec3*>(value);
    out = ListOf({v.x, v.y, v.z});
    return true;
}

void ValueTraits<Color>::Read(void* value, JsonView json, JsonReader& reader) {
    std::string_view text = json.Text();
    uint32_t bits = 0;
    // Skips the "#" but never steps past the end of an empty text. The parse stops at the first
    // character that is no hex digit, which is why the end is compared below: "#ffcc0g" has the
    // right length but fails there.
    auto [end, error] = std::from_chars(text.data() + !text.empty(), text.data() + text.size(), bits, 16);
    bool right = text.starts_with('#') && (text.size() == 7 || text.size() == 9) && error == std::errc() &&
                 end == text.data() + text.size();
    if (!right) reader.FailKind("a colour like \"#ffcc00\" or \"#ffcc0080\"", json);
    // Six digits mean opaque: ffcc00 becomes ffcc00ff, so that the shifts below fit both lengths.
    if (text.size() == 7) bits = bits << 8 | 0xff;
    auto part = [bits](int shift) { return float(bits >> shift & 0xff) / 255; };
    *static_cast<Color*>(value) = {part(24), part(16), part(8), part(0)};
}
bool ValueTraits<Color>::Write(const void* value, Json& out, JsonMembers) {
    auto& color = *static_cast<const Color*>(value);
    // Clamped because a part outside 0 to 1 would not fit two hex digits. 0.5 gives 127.5, rounded
    // to 128 and written as 80.
    auto byte = [](float part) { return int(std::lround(Clamp01(part) * 255)); };
    out =
        Json::Of(fmt::format("#{:02x}{:02x}{:02x}{:02x}", byte(color.r), byte(color.g), byte(color.b), byte(color.a)));
    return true;
}

void ValueTraits<Curve>::Read(void* value, JsonView json, JsonReader& reader) {
    if (!json.IsArray()) reader.FailKind("a curve's keys [[time, value], ...]", json);
    std::vector<Curve::Key> keys;
    std::vector<bool> given;
    for (std::size_t i = 0; i < json.Count(); ++i) {
        JsonReader::Step step(reader, i);
        JsonView key = json[i];
        if (!key.IsArray() || (key.Count() != 2 && key.Count() != 4))
            reader.FailKind("[time, value] or [time, value, inTangent, outTangent]", key);
        // Runs parallel to the keys and tells Smooth which tangents to leave alone.
        given.push_back(key.Count() == 4);
        keys.push_back({NumberAt(key, 0, reader), NumberAt(key, 1, reader)});
        if (given.back()) {
            keys.back().inTangent = NumberAt(key, 2, reader);
            keys.back().outTangent = NumberAt(key, 3, reader);
        }
        // Two keys at the same time are allowed; only going back in time is an error.
        if (i && keys[i].time < keys[i - 1].time) reader.Fail("earlier than the key before it");
    }
    // Has to wait for the whole list, since a slope depends on the key after it too.
    Smooth(keys, given);
    static_cast<Curve*>(value)->keys = std::move(keys);
}
bool ValueTraits<Curve>::Write(const void* value, Json& out, JsonMembers) {
    out = Json::Array();
    // Tangents are written for every key, so slopes that Smooth worked out count as given when the
    // curve is read again.
    for (auto& key : static_cast<const Curve*>(value)->keys)
        out.Add(ListOf({key.time, key.value, key.inTangent, key.outTangent}));
    return out.View().Count() > 0;
}

void ValueTraits<Easing>::Read(void* value, JsonView json, JsonReader& reader) {
    auto& easing = *static_cast<Easing*>(value);
    // A list is a curve's keys; anything else is read as the name of an ease.
    if (json.IsArray()) {
        Curve curve;
        ValueTraits<Curve>::Read(&curve, json, reader);
        easing = std::move(curve);
    } else {
        Ease ease{};
        ValueTraits<Ease>::Read(&ease, json, reader);
        easing = ease;
    }
}
bool ValueTraits<Easing>::Write(const void* value, Json& out, JsonMembers members) {
    auto& easing = *static_cast<const Easing*>(value);
    if (easing.curve) return ValueTraits<Curve>::Write(easing.curve.get(), out, members);
    out = Json::Of(EnumName(easing.ease));
    return true;
}

void ValueTraits<ValueOrCurve>::Read(void* value, JsonView json, JsonReader& reader) {
    auto& out = *static_cast<ValueOrCurve*>(value);
    if (json.IsNumber()) {
        // The first element tells a range from a curve of two keys: [1, 3] is low and high, while
        // [[0, 1], [1, 3]] starts with a list and is read as a curve.
        out = float(json.Number());
    } else if (json.IsArray() && json.Count() == 2 && json[0].IsNumber()) {
        out = {NumberAt(json, 0, reader), NumberAt(json, 1, reader)};
    } else {
        Curve curve;
        ValueTraits<Curve>::Read(&curve, json, reader);
        out = std::move(curve);
    }
}
bool ValueTraits<ValueOrCurve>::Write(const void* value, Json& out, JsonMembers members) {
    auto& from = *static_cast<const ValueOrCurve*>(value);
    if (from.curve) return ValueTraits<Curve>::Write(from.curve.get(), out, members);
    // Equal bounds are written as one number, so 2 to 2 becomes 2 and not [2, 2].
    out = from.low == from.high ? Json::OfFloat(from.low) : ListOf({from.low, from.high});
    return true;
}

void ValueTraits<Gradient>::Read(void* value, JsonView json, JsonReader& reader) {
    if (!json.IsArray()) reader.FailKind("a gradient's colours [[time, \"#rrggbb\"], ...]", json);
    std::vector<Gradient::Stop> stops(json.Count());
    for (std::size_t i = 0; i < stops.size(); ++i) {
        JsonReader::Step step(reader, i);
        if (!json[i].IsArray() || json[i].Count() != 2) reader.FailKind("[time, \"#rrggbb\"]", json[i]);
        stops[i].time = NumberAt(json[i], 0, reader);
        ValueTraits<Color>::Read(&stops[i].color, json[i][1], reader);
        // Equal times pass, so two stops at one time can make a hard edge.
        if (i && stops[i].time < stops[i - 1].time) reader.Fail("earlier than the colour before it");
    }
    static_cast<Gradient*>(value)->stops = std::move(stops);
}
bool ValueTraits<Gradient>::Write(const void* value, Json& out, JsonMembers members) {
    out = Json::Array();
    for (auto& stop : static_cast<const Gradient*>(value)->stops) {
        Json pair = Json::Array(), color;
        // Uses the colour's own form, so a stop is written with its alpha, as in [0, "#ffcc00ff"].
        ValueTraits<Color>::Write(&stop.color, color, members);
        pair.Add(Json::OfFloat(stop.time));
        pair.Add(std::move(color));
        out.Add(std::move(pair));
    }
    return out.View().Count() > 0;
}

void ValueTraits<const ClassInfo*>::Read(void* value, JsonView json, JsonReader& reader) {
    const ClassInfo* type = ClassInfo::Find(json.Text());
    if (!type) reader.FailKind("a component class", json);
    *static_cast<const ClassInfo**>(value) = type;
}
// A null class gives an empty value and false, as there is no name to write.
bool ValueTraits<const ClassInfo*>::Write(const void* value, Json& out, JsonMembers) {
    auto* type = *static_cast<const ClassInfo* const*>(value);
    out = type ? Json::Of(type->Name()) : Json();
    return type != nullptr;
}

}
