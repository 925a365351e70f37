/*
 * Keeps a message as a plain list of entries in the order they were put, and finds a key by
 * walking that list. Objects grow through Put, or come whole from FromEntries, which settles equal
 * keys, and from FromJson, which gives each JSON value a kind by recursion. ToJson goes through
 * the encoded bytes. The typed reads in the header build on Find and leave it to LogWrongKind to
 * report what did not fit.
 */
#include "runtime/data/KeyValueObject.h"

#include "runtime/core/Log.h"

#include <algorithm>
#include <array>
#include <limits>
#include <unordered_map>

namespace Runtime {

namespace {

constexpr std::size_t FewEntries = 16; // are compared faster than hashed

// Compares each pair once: 16 entries take at most 120 comparisons.
bool AllDiffer(const std::vector<KeyValueObject::Entry>& entries) {
    for (std::size_t i = 1; i < entries.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            if (entries[i].key == entries[j].key) return false;
    return true;
}

KeyValue FromJsonValue(JsonView json) {
    if (json.IsObject()) return KeyValueObject::FromJson(json);
    if (json.IsBool()) return json.Bool();
    if (json.IsText()) return json.Text();
    // An array becomes a KeyValueArray even when its items are all of one kind: [1, 2] does not
    // turn into a vector of int32_t.
    if (json.IsArray()) {
        KeyValueArray items;
        for (auto& [key, value] : json.Entries())
            items.push_back(FromJsonValue(value));
        return items;
    }
    if (!json.IsNumber()) return {};
    auto number = json.IsInteger() ? json.TryInteger() : std::nullopt;
    if (!number) return json.Number();
    using Small = std::numeric_limits<int32_t>;
    // 2147483647 still becomes an int32_t, 2147483648 an int64_t.
    if (*number >= Small::min() && *number <= Small::max()) return int32_t(*number);
    return *number;
}

}

KeyValueObject& KeyValueObject::Put(std::string_view key, KeyValue value) {
    // The cast is allowed because this object is not const here. A replaced value keeps its
    // entry's place in the order.
    if (auto* present = const_cast<KeyValue*>(Find(key)))
        *present = std::move(value);
    else
        _entries.push_back({std::string(key), std::move(value)});
    return *this;
}

void KeyValueObject::Remove(std::string_view key) {
    std::erase_if(_entries, [key](const Entry& entry) { return entry.key == key; });
}

// The pointer leads into the list, so putting a new key or removing one can leave it dangling.
const KeyValue* KeyValueObject::Find(std::string_view key) const {
    auto found = std::find_if(_entries.begin(), _entries.end(), [key](const Entry& entry) { return entry.key == key; });
    return found == _entries.end() ? nullptr : &found->value;
}

bool KeyValueObject::IsEmpty() const {
    return _entries.empty();
}

// Messages come from others: many keys must not take forever.
KeyValueObject KeyValueObject::FromEntries(std::vector<Entry> entries) {
    KeyValueObject object;
    if (entries.size() <= FewEntries && AllDiffer(entries)) {
        object._entries = std::move(entries);
        return object;
    }
    // The views point into the keys of entries: the map must not be searched any more once those
    // are moved.
    std::unordered_map<std::string_view, std::size_t> places;
    places.reserve(entries.size());
    for (std::size_t i = 0; i < entries.size(); ++i)
        places[entries[i].key] = i;
    if (places.size() == entries.size()) {
        object._entries = std::move(entries);
        return object;
    }
    // Of equal keys the last entry stays, at its own place: a, b, a gives b, a.
    std::vector<bool> isLast(entries.size());
    for (auto& [key, place] : places)
        isLast[place] = true;
    for (std::size_t i = 0; i < entries.size(); ++i)
        if (isLast[i]) object._entries.push_back(std::move(entries[i]));
    return object;
}

Json KeyValueObject::ToJson() const {
    return Json(KeyValueBytes(*this));
}

KeyValueObject KeyValueObject::FromJson(JsonView json) {
    if (!json.IsObject()) throw JsonError("only an object can become a message");
    KeyValueObject object;
    for (auto& [key, value] : json.Entries())
        object._entries.push_back({std::string(key), FromJsonValue(value)});
    return object;
}

bool operator==(const KeyValueObject& a, const KeyValueObject& b) {
    // Order and exact kinds count: an int32_t 1 differs from an int64_t 1.
    return a._entries == b._entries;
}

std::string_view KeyValue::KindName(std::size_t kind) {
    // Must follow the order of the kinds in KeyValue::Kinds, since the variant's index picks the
    // name.
    static constexpr std::array<std::string_view, std::variant_size_v<Variant>> names = {
        "null",      "bool",       "int",          "long",       "double", "text",  "bool array",
        "int array", "long array", "double array", "text array", "array",  "object"};
    return names[kind];
}
std::string_view KeyValue::KindName() const {
    return KindName(value.index());
}

void LogWrongKind(std::string_view key, const KeyValue* found, std::string_view wanted) {
    if (found)
        Log::Error("Parse FAILURE :: Could not convert key '{}' from type '{}' to type '{}'!", key, found->KindName(),
                   wanted);
    else
        Log::Error("Parse FAILURE :: Mandatory key '{}' was not found!", key);
}

}
