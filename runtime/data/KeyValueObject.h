// The wire object: what client and game server send each other. Each value keeps its exact kind.
#pragma once

#include "runtime/data/Json.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Runtime {

struct KeyValue;
using KeyValueArray = std::vector<KeyValue>; // its elements carry their own kinds

class KeyValueObject {
public:
    struct Entry; // key, value

    // An int is a 32-bit one on the wire, an int64_t a 64-bit one.
    KeyValueObject& Put(std::string_view key, KeyValue value); // replaces
    void Remove(std::string_view key);

    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    const KeyValue* Find(std::string_view key) const;
    template <class T>
    const T* Get(std::string_view key) const; // none when it has another kind

    // Reads a value of exactly the target's kind; a 32-bit integer passes for a 64-bit one. Otherwise the target keeps
    // what it had: silently when the key is absent (unless it is mandatory), with an error in the log for another kind.
    template <class T>
    bool Read(std::string_view key, T& target, bool mandatory = false) const;

    const std::vector<Entry>& Entries() const { return _entries; } // in the order they were put
    bool IsEmpty() const;

    static KeyValueObject FromEntries(std::vector<Entry> entries); // of equal keys the last one counts
    Json ToJson() const;
    // Whole numbers become 32-bit ones where they fit. Throws JsonError unless it is an object.
    static KeyValueObject FromJson(JsonView json);

    friend bool operator==(const KeyValueObject&, const KeyValueObject&);

private:
    std::vector<Entry> _entries;
};

struct KeyValue {
    template <class... Kinds>
    struct KindList {
        using Variant = std::variant<Kinds...>;
        template <class T>
        static constexpr bool Has = (std::is_same_v<T, Kinds> || ...);
    };
    using Kinds =
        KindList<std::monostate, bool, int32_t, int64_t, double, std::string, std::vector<bool>, std::vector<int32_t>,
                 std::vector<int64_t>, std::vector<double>, std::vector<std::string>, KeyValueArray, KeyValueObject>;
    using Variant = Kinds::Variant;
    Variant value;

    KeyValue() = default;
    KeyValue(const char* text);
    KeyValue(std::string_view text);
    template <class T>
        requires(std::is_integral_v<T> && !std::is_same_v<T, bool>)
    KeyValue(T number) : value(std::conditional_t<sizeof(T) <= 4, int32_t, int64_t>(number)) {}
    template <class T>
        requires(Kinds::Has<T> && !std::is_integral_v<T>) || std::is_same_v<T, bool>
    KeyValue(T value) : value(std::move(value)) {}

    std::string_view KindName() const;
    static std::string_view KindName(std::size_t kind);
    friend bool operator==(const KeyValue&, const KeyValue&) = default;
};

struct KeyValueObject::Entry {
    std::string key;
    KeyValue value;
    friend bool operator==(const Entry&, const Entry&) = default;
};

inline KeyValue::KeyValue(const char* text) : value(std::string(text)) {}
inline KeyValue::KeyValue(std::string_view text) : value(std::string(text)) {}

template <class T>
const T* KeyValueObject::Get(std::string_view key) const {
    const KeyValue* found = Find(key);
    return found ? std::get_if<T>(&found->value) : nullptr;
}

void LogWrongKind(std::string_view key, const KeyValue* found, std::string_view wanted);

template <class T>
bool KeyValueObject::Read(std::string_view key, T& target, bool mandatory) const {
    const KeyValue* found = Find(key);
    if (const T* value = found ? std::get_if<T>(&found->value) : nullptr) {
        target = *value;
        return true;
    }
    if constexpr (std::is_same_v<T, int64_t>)
        if (const int32_t* small = found ? std::get_if<int32_t>(&found->value) : nullptr) {
            target = *small;
            return true;
        }
    if (found || mandatory)
        LogWrongKind(key, found, KeyValue::KindName(KeyValue::Variant(std::in_place_type<T>).index()));
    return false;
}

// One binary message: a tag byte before each value.
std::string Encode(const KeyValueObject& object);
// From anybody: bytes that are cut short, nested without end or that announce more than they hold throw WireError.
KeyValueObject Decode(std::string_view bytes);

// An object that is still in its bytes. They are checked at once, and read later by whoever wants to know: as JSON,
// from where they lie, or as an object with the exact kinds. Copies share the bytes.
class KeyValueBytes {
public:
    KeyValueBytes() = default;                       // of an empty object
    explicit KeyValueBytes(std::string_view object); // throws WireError, as Decode
    explicit KeyValueBytes(const KeyValueObject& object) : KeyValueBytes(Encode(object)) {}

    operator JsonView() const; // while one of the copies lives
    KeyValueObject Read() const;
    KeyValueBytes Inner(std::string_view key) const; // the object under this key, or an empty one

private:
    std::shared_ptr<const char> _bytes;
};

struct WireError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}
