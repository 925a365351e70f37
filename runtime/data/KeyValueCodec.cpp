// The binary form of the wire object. Numbers are little-endian; lengths and counts take four bytes. The tag of a value
// is its place in KeyValue::Variant, so new kinds go to its end.
#include "runtime/data/KeyValueObject.h"

#include <bit>
#include <cstring>

namespace Runtime {

namespace {

static_assert(std::endian::native == std::endian::little);
constexpr int MaxDepth = 64;
constexpr std::size_t TrustedCount = 32; // memory is taken for so many that are announced, and then as they come

class Writer {
public:
    void Value(const KeyValue& value) {
        Number(uint8_t(value.value.index()));
        std::visit([this](const auto& content) { Content(content); }, value.value);
    }
    void Content(const KeyValueObject& object) {
        Count(object.Entries().size());
        for (auto& [key, value] : object.Entries()) {
            Content(key);
            Value(value);
        }
    }
    std::string Take() { return std::move(_bytes); }

private:
    void Content(std::monostate) {}
    void Content(const KeyValue& value) { Value(value); }
    void Content(const std::string& text) {
        Count(text.size());
        _bytes += text;
    }
    template <class T>
        requires std::is_arithmetic_v<T>
    void Content(T number) {
        Number(number);
    }
    template <class T>
    void Content(const std::vector<T>& items) {
        Count(items.size());
        for (const auto& item : items)
            Content(T(item));
    }
    template <class T>
    void Number(T number) {
        char bytes[sizeof number];
        std::memcpy(bytes, &number, sizeof number);
        _bytes.append(bytes, sizeof number);
    }
    void Count(std::size_t count) {
        if (count > std::numeric_limits<uint32_t>::max()) throw WireError("too long for a message");
        Number(uint32_t(count));
    }

    std::string _bytes;
};

class Reader {
public:
    explicit Reader(std::string_view bytes) : _rest(bytes) {}

    KeyValueObject Whole() {
        KeyValueObject object;
        Content(object);
        if (!_rest.empty()) throw WireError("bytes after the end of the message");
        return object;
    }

private:
    KeyValue Value() {
        KeyValue value;
        ReadKind(value, Number<uint8_t>(), std::make_index_sequence<std::variant_size_v<KeyValue::Variant>>());
        return value;
    }
    template <std::size_t... Kinds>
    void ReadKind(KeyValue& value, std::size_t kind, std::index_sequence<Kinds...>) {
        bool known = ((kind == Kinds ? (Content(value.value.emplace<Kinds>()), true) : false) || ...);
        if (!known) throw WireError("a value of unknown kind " + std::to_string(kind));
    }

    void Content(std::monostate) {}
    void Content(KeyValue& value) { value = Value(); }
    void Content(bool& flag) { flag = Number<uint8_t>() != 0; }
    template <class T>
        requires std::is_arithmetic_v<T>
    void Content(T& number) {
        number = Number<T>();
    }
    void Content(std::string& text) { text = Take(Count()); }
    void Content(KeyValueObject& object) {
        Level level(*this);
        std::vector<KeyValueObject::Entry> entries;
        std::size_t left = Count();
        entries.reserve(std::min(left, TrustedCount));
        for (; left; --left) {
            auto& entry = entries.emplace_back();
            Content(entry.key);
            entry.value = Value();
        }
        object = KeyValueObject::FromEntries(std::move(entries));
    }
    template <class T>
    void Content(std::vector<T>& items) {
        Level level(*this);
        for (std::size_t left = Count(); left; --left) {
            T item{};
            Content(item);
            items.push_back(std::move(item));
        }
    }

    template <class T>
    T Number() {
        T number;
        std::memcpy(&number, Take(sizeof number).data(), sizeof number);
        return number;
    }
    // Each item takes at least a byte, so an announced count can be checked before anything is read.
    std::size_t Count() {
        std::size_t count = Number<uint32_t>();
        if (count > _rest.size()) throw WireError("the message is cut short");
        return count;
    }
    std::string_view Take(std::size_t count) {
        if (count > _rest.size()) throw WireError("the message is cut short");
        std::string_view taken = _rest.substr(0, count);
        _rest.remove_prefix(count);
        return taken;
    }

    struct Level {
        explicit Level(Reader& reader) : reader(reader) {
            if (++reader._depth > MaxDepth) throw WireError("the message is nested too deeply");
        }
        ~Level() { --reader._depth; }
        Reader& reader;
    };

    std::string_view _rest;
    int _depth = 0;
};

}

std::string Encode(const KeyValueObject& object) {
    Writer writer;
    writer.Content(object);
    return writer.Take();
}

KeyValueObject Decode(std::string_view bytes) {
    return Reader(bytes).Whole();
}

}
