// What is known of a member's type when only its address is at hand: one small table a type. Models read from JSON and
// the fields of templates share it. A new type joins by a specialisation of ValueTraits.
#pragma once

#include "runtime/data/Json.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/data/OrderedMap.h"

#include <cstring>
#include <deque>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace Runtime {

class RecordInfo;
class References; // what text like "#Panel/Title" means inside a template (runtime/templates/References.h)

// Where a value is being read: for messages, and for what templates add.
class JsonReader {
public:
    explicit JsonReader(References* references = nullptr) : references(references) {}
    References* const references; // none for plain data

    [[noreturn]] void Fail(std::string_view problem) const; // throws JsonError: "settings.bets[2]: ..."
    [[noreturn]] void FailKind(std::string_view wanted, JsonView found) const;
    std::string Path() const;

    // One step further down, while it lives.
    class Step {
    public:
        Step(JsonReader& reader, std::string_view key) : Step(reader, key, -1) {}
        Step(JsonReader& reader, std::size_t index) : Step(reader, {}, long(index)) {}
        ~Step() { _reader._last = _previous; }
        Step(const Step&) = delete;

    private:
        friend class JsonReader;
        Step(JsonReader& reader, std::string_view key, long index)
            : _reader(reader), _previous(reader._last), _key(key), _index(index) {
            reader._last = this;
        }
        JsonReader& _reader;
        const Step* _previous;
        std::string_view _key;
        long _index;
    };

private:
    const Step* _last = nullptr;
};

enum class JsonMembers {
    OmitEmpty, // no optional without a value, no empty text, list or map
    All,       // nulls included
};

struct ValueType {
    // `json` is never missing, and null only where null means something: otherwise both keep the default.
    void (*read)(void* value, JsonView json, JsonReader& reader);
    bool readsNull;
    // False when it may be left out.
    bool (*write)(const void* value, Json& out, JsonMembers members);
    // Points references in a value that was just copied into the copied subtree; none for types that hold none.
    void (*relink)(void* value) = nullptr;
    const RecordInfo* record = nullptr; // of a record, or of what the list, map or pointer holds
};

template <class T>
struct ValueTraits; // Read, Write and, where a value can hold references, Relink

template <class T>
constexpr auto RelinkerOf() -> void (*)(void*) {
    if constexpr (requires { ValueTraits<T>::Relink; })
        return ValueTraits<T>::Relink;
    else
        return nullptr;
}
template <class T>
constexpr const RecordInfo* RecordInsideOf() {
    if constexpr (requires { ValueTraits<T>::Record; })
        return ValueTraits<T>::Record;
    else
        return nullptr;
}
template <class T>
inline constexpr bool IsOptional = false;
template <class T>
inline constexpr bool IsOptional<std::optional<T>> = true;
template <class T>
inline constexpr ValueType TypeOf{&ValueTraits<T>::Read, IsOptional<T>, &ValueTraits<T>::Write, RelinkerOf<T>(),
                                  RecordInsideOf<T>()};

// --- records: structs with a table of their members (JsonFields.h)

struct RecordField {
    std::string_view key;
    std::ptrdiff_t offset;
    const ValueType* type;
    bool required;
};

class RecordInfo {
public:
    constexpr RecordInfo() = default;
    RecordInfo(const RecordInfo&) = delete;

    void Define(const char* name, std::vector<RecordField> fields, const RecordInfo* base, std::ptrdiff_t baseOffset);
    bool IsDefined() const { return _name != nullptr; }
    const char* Name() const { return _name; }

    void Read(void* record, JsonView json, JsonReader& reader) const;
    void Write(const void* record, Json& out, JsonMembers members) const;
    void Relink(void* record) const;

    static const std::vector<const RecordInfo*>& All();
    const std::vector<RecordField>& OwnFields() const { return *_fields; }

private:
    const RecordField* FieldOf(std::string_view key) const;
    void CheckRequired(JsonView json, JsonReader& reader) const;

    const char* _name = nullptr;
    const std::vector<RecordField>* _fields = nullptr; // lives as long as the program
    const std::vector<uint16_t>* _places = nullptr;    // where a key's field stands in it (see FieldOf)
    bool _hasRequired = false;
    const RecordInfo* _base = nullptr;
    std::ptrdiff_t _baseOffset = 0;
};

template <class T>
inline constinit RecordInfo RecordOf{}; // filled by JSON_FIELDS

template <class T>
struct ValueTraits { // a record, unless specialised
    static_assert(std::is_class_v<T>, "teach ValueTraits about this type");
    static constexpr const RecordInfo* Record = &RecordOf<T>;
    static void Read(void* value, JsonView json, JsonReader& reader) {
        RecordOf<T>.Read(value, json, reader);
        if constexpr (requires(T& record) { record.AfterRead(); })
            static_cast<T*>(value)->AfterRead();
        else if constexpr (requires(T& record) { record.AfterRead(json); })
            static_cast<T*>(value)->AfterRead(json);
    }
    static bool Write(const void* value, Json& out, JsonMembers members) {
        RecordOf<T>.Write(value, out, members);
        return true;
    }
    static void Relink(void* value) { RecordOf<T>.Relink(value); }
};

// --- numbers, text, enumerations

namespace Values {
int64_t ReadInteger(JsonView json, JsonReader& reader, int64_t least, int64_t most);
uint64_t ReadUnsigned(JsonView json, JsonReader& reader, uint64_t most);
double ReadNumber(JsonView json, JsonReader& reader);
bool ReadBool(JsonView json, JsonReader& reader);
char ReadCharacter(JsonView json, JsonReader& reader);
std::string_view ReadText(JsonView json, JsonReader& reader, std::string& buffer); // numbers as they stand
long long ReadEnum(JsonView json, JsonReader& reader, std::span<const EnumEntry> entries);
Json WriteEnum(int64_t value, std::span<const EnumEntry> entries); // by name, where it has one

// The loops of lists and maps, once for all types. A list's items lie `size` bytes apart.
struct Items {
    void* first;
    std::size_t count, size;
    const ValueType& type;
};
std::size_t CountItems(JsonView json, JsonReader& reader);
void ReadItems(Items items, JsonView json, JsonReader& reader);
void WriteItems(Items items, Json& out, JsonMembers members);
void RelinkItems(Items items);
using Place = void* (*)(void* container, std::string_view key, JsonReader& reader);
void ReadMap(void* map, JsonView json, JsonReader& reader, const ValueType& item, Place place);
void WriteMember(const void* item, const ValueType& type, std::string_view key, Json& map, JsonMembers members);
}

template <class T>
    requires std::is_arithmetic_v<T>
struct ValueTraits<T> {
    static void Read(void* value, JsonView json, JsonReader& reader) {
        T& target = *static_cast<T*>(value);
        using Limits = std::numeric_limits<T>;
        if constexpr (std::is_same_v<T, bool>)
            target = Values::ReadBool(json, reader);
        else if constexpr (std::is_same_v<T, char>)
            target = Values::ReadCharacter(json, reader);
        else if constexpr (std::is_floating_point_v<T>)
            target = T(Values::ReadNumber(json, reader));
        else if constexpr (std::is_signed_v<T>)
            target = T(Values::ReadInteger(json, reader, Limits::min(), Limits::max()));
        else
            target = T(Values::ReadUnsigned(json, reader, Limits::max()));
    }
    static bool Write(const void* value, Json& out, JsonMembers) {
        T number = *static_cast<const T*>(value);
        if constexpr (std::is_same_v<T, bool>)
            out = Json::Of(number);
        else if constexpr (std::is_same_v<T, char>)
            out = Json::Of(std::string_view(&number, 1));
        else if constexpr (std::is_same_v<T, float>)
            out = Json::OfFloat(number);
        else if constexpr (std::is_floating_point_v<T>)
            out = Json::Of(double(number));
        else
            out = Json::Of(int64_t(number));
        return true;
    }
};

template <class E>
    requires std::is_enum_v<E>
struct ValueTraits<E> {
    static void Read(void* value, JsonView json, JsonReader& reader) {
        std::span<const EnumEntry> entries;
        if constexpr (WireEnumeration<E>)
            entries = WireEntries(E{});
        else if constexpr (NamedEnumeration<E>)
            entries = EnumEntries(E{});
        *static_cast<E*>(value) = E(Values::ReadEnum(json, reader, entries));
    }
    static bool Write(const void* value, Json& out, JsonMembers) {
        auto number = int64_t(*static_cast<const E*>(value));
        if constexpr (WireEnumeration<E>)
            out = Values::WriteEnum(number, WireEntries(E{}));
        else
            out = Json::Of(number);
        return true;
    }
};

template <>
struct ValueTraits<std::string> {
    static void Read(void* value, JsonView json, JsonReader& reader);
    static bool Write(const void* value, Json& out, JsonMembers members);
};

// Keeps whatever stood there.
template <>
struct ValueTraits<Json> {
    static void Read(void* value, JsonView json, JsonReader& reader);
    static bool Write(const void* value, Json& out, JsonMembers members);
};

// --- values that may be absent

template <class T>
struct ValueTraits<std::optional<T>> {
    static constexpr const RecordInfo* Record = RecordInsideOf<T>();
    static void Read(void* value, JsonView json, JsonReader& reader) {
        auto& target = *static_cast<std::optional<T>*>(value);
        if (json.IsNull()) return target.reset(); // also what a constructor has set
        if (!target) target.emplace();
        ValueTraits<T>::Read(&*target, json, reader);
    }
    static bool Write(const void* value, Json& out, JsonMembers members) {
        auto& source = *static_cast<const std::optional<T>*>(value);
        if (source) ValueTraits<T>::Write(&*source, out, members); // an empty text that came counts
        return source.has_value();
    }
    static void Relink(void* value)
        requires(RelinkerOf<T>() != nullptr)
    {
        if (auto& target = *static_cast<std::optional<T>*>(value)) ValueTraits<T>::Relink(&*target);
    }
};

// Something that many hold: one that a constructor made is filled, otherwise it is made here.
template <class T>
struct ValueTraits<std::shared_ptr<T>> {
    using Target = std::remove_const_t<T>;
    static constexpr const RecordInfo* Record = RecordInsideOf<Target>();
    static void Read(void* value, JsonView json, JsonReader& reader) {
        auto& target = *static_cast<std::shared_ptr<T>*>(value);
        if (!target) target.reset(new Target());
        ValueTraits<Target>::Read(const_cast<Target*>(target.get()), json, reader);
    }
    static bool Write(const void* value, Json& out, JsonMembers members) {
        auto& source = *static_cast<const std::shared_ptr<T>*>(value);
        if (source) ValueTraits<Target>::Write(source.get(), out, members);
        return source != nullptr;
    }
};

// --- lists and maps. Reading one replaces what it held.

template <class T>
struct ValueTraits<std::vector<T>> {
    static constexpr const RecordInfo* Record = RecordInsideOf<T>();
    static Values::Items ItemsOf(const void* value) {
        auto& list = *static_cast<std::vector<T>*>(const_cast<void*>(value));
        return {list.data(), list.size(), sizeof(T), TypeOf<T>};
    }
    static void Read(void* value, JsonView json, JsonReader& reader) {
        *static_cast<std::vector<T>*>(value) = std::vector<T>(Values::CountItems(json, reader));
        Values::ReadItems(ItemsOf(value), json, reader);
    }
    static bool Write(const void* value, Json& out, JsonMembers members) {
        Values::WriteItems(ItemsOf(value), out, members);
        return !static_cast<const std::vector<T>*>(value)->empty();
    }
    static void Relink(void* value)
        requires(RelinkerOf<T>() != nullptr)
    {
        Values::RelinkItems(ItemsOf(value));
    }
};

template <>
struct ValueTraits<std::vector<bool>> {
    static void Read(void* value, JsonView json, JsonReader& reader);
    static bool Write(const void* value, Json& out, JsonMembers members);
};

// Sets and queues are lists in JSON.
template <class Set>
struct SetTraits {
    using Item = typename Set::value_type;
    static void Read(void* value, JsonView json, JsonReader& reader) {
        std::vector<Item> items;
        ValueTraits<std::vector<Item>>::Read(&items, json, reader);
        *static_cast<Set*>(value) = Set(items.begin(), items.end());
    }
    static bool Write(const void* value, Json& out, JsonMembers members) {
        auto& set = *static_cast<const Set*>(value);
        std::vector<Item> items(set.begin(), set.end());
        return ValueTraits<std::vector<Item>>::Write(&items, out, members);
    }
};
template <class T>
struct ValueTraits<std::unordered_set<T>> : SetTraits<std::unordered_set<T>> {};
template <class T>
struct ValueTraits<std::deque<T>> : SetTraits<std::deque<T>> {};
template <class T>
struct ValueTraits<std::set<T>> : SetTraits<std::set<T>> {};

// Keys are text, integers or enumerations.
template <class K>
K KeyFromText(std::string_view text, JsonReader& reader) {
    if constexpr (std::is_constructible_v<K, std::string_view>)
        return K(text);
    else {
        K key{};
        ValueTraits<K>::Read(&key, Json::Of(text), reader);
        return key;
    }
}
template <class K>
std::string KeyToText(const K& key) {
    if constexpr (std::is_constructible_v<std::string, const K&>)
        return std::string(key);
    else {
        Json text;
        ValueTraits<K>::Write(&key, text, JsonMembers::All);
        return text.View().IsText() ? std::string(text.View().Text()) : text.View().Write();
    }
}

template <class Map>
struct MapTraits {
    using Item = typename Map::mapped_type;
    static constexpr const RecordInfo* Record = RecordInsideOf<Item>();
    static void Read(void* value, JsonView json, JsonReader& reader) {
        static_cast<Map*>(value)->clear();
        Values::ReadMap(value, json, reader, TypeOf<Item>,
                        [](void* map, std::string_view key, JsonReader& reader) -> void* {
                            auto& typed = *static_cast<Map*>(map);
                            return &typed[KeyFromText<typename Map::key_type>(key, reader)];
                        });
    }
    static bool Write(const void* value, Json& out, JsonMembers members) {
        out = Json::Object();
        auto& map = *static_cast<const Map*>(value);
        for (auto& [key, item] : map)
            Values::WriteMember(&item, TypeOf<Item>, KeyToText(key), out, members);
        return !map.empty();
    }
    static void Relink(void* value)
        requires(RelinkerOf<Item>() != nullptr)
    {
        for (auto& [key, item] : *static_cast<Map*>(value))
            ValueTraits<Item>::Relink(&item);
    }
};
template <class K, class V, class C>
struct ValueTraits<std::map<K, V, C>> : MapTraits<std::map<K, V, C>> {};
template <class K, class V, class H, class E>
struct ValueTraits<std::unordered_map<K, V, H, E>> : MapTraits<std::unordered_map<K, V, H, E>> {};
template <class K, class V>
struct ValueTraits<OrderedMap<K, V>> : MapTraits<OrderedMap<K, V>> {};

// --- where a member lies in its class

template <class T, class M>
[[gnu::always_inline]] inline std::ptrdiff_t MemberOffset(M T::*member) {
    std::ptrdiff_t offset;
    static_assert(sizeof member == sizeof offset);
    std::memcpy(&offset, &member, sizeof offset); // as the C++ ABI of all our targets stores it
    return offset;
}

}
