// The binary form of the wire object. Numbers are little-endian; lengths and counts take four bytes. The tag of a value
// is its place in KeyValue::Variant, so new kinds go to its end.
#include "runtime/data/KeyValueObject.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace Runtime {

namespace {

static_assert(std::endian::native == std::endian::little);
constexpr int MaxDepth = 64;
constexpr std::size_t FewKeys = 32;      // are compared faster than sorted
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

// Takes apart what somebody sent.
class Input {
protected:
    explicit Input(std::string_view bytes) : _rest(bytes) {}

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
    std::string_view Text() { return Take(Count()); }

    // Calls `read` with the type of the value that comes next.
    template <class F>
    void OfNextKind(F read) {
        const std::size_t kind = Number<uint8_t>();
        const bool isKnown = [&]<std::size_t... Kinds>(std::index_sequence<Kinds...>) {
            return ((kind == Kinds ? (read(std::in_place_index<Kinds>), true) : false) || ...);
        }(std::make_index_sequence<std::variant_size_v<KeyValue::Variant>>());
        if (!isKnown) throw WireError("a value of unknown kind " + std::to_string(kind));
    }

    struct Level {
        explicit Level(Input& input) : input(input) {
            if (++input._depth > MaxDepth) throw WireError("the message is nested too deeply");
        }
        ~Level() { --input._depth; }
        Input& input;
    };

    std::string_view _rest;

private:
    int _depth = 0;
};

bool AllDiffer(std::span<std::string_view> keys) {
    if (keys.size() > FewKeys) {
        std::sort(keys.begin(), keys.end());
        return std::adjacent_find(keys.begin(), keys.end()) == keys.end();
    }
    for (std::size_t i = 1; i < keys.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            if (keys[i] == keys[j]) return false;
    return true;
}

// Looks whether everything is as it should be.
class Checker : Input {
public:
    explicit Checker(std::string_view bytes) : Input(bytes) { _keys.reserve(FewKeys); }

    void Object() {
        Level level(*this);
        const std::size_t first = _keys.size();
        for (std::size_t left = Count(); left; --left) {
            _keys.push_back(Text());
            Value();
        }
        _allDiffer = _allDiffer && AllDiffer(std::span(_keys).subspan(first));
        _keys.resize(first);
    }
    std::string_view Rest() const { return _rest; }
    bool HasEqualKeys() const { return !_allDiffer; }

private:
    void Value() {
        OfNextKind([&]<std::size_t Kind>(std::in_place_index_t<Kind>) {
            Content<std::variant_alternative_t<Kind, KeyValue::Variant>>();
        });
    }
    template <class T>
    void Content() {
        if constexpr (std::is_same_v<T, KeyValue>)
            Value();
        else if constexpr (std::is_same_v<T, KeyValueObject>)
            Object();
        else if constexpr (std::is_same_v<T, std::string>)
            Text();
        else if constexpr (std::is_arithmetic_v<T>)
            Take(sizeof(T));
        else if constexpr (!std::is_same_v<T, std::monostate>) {
            Level level(*this);
            for (std::size_t left = Count(); left; --left)
                Content<typename T::value_type>();
        }
    }

    std::vector<std::string_view> _keys; // of the objects around this place
    bool _allDiffer = true;
};

class Reader : Input {
public:
    explicit Reader(std::string_view bytes) : Input(bytes) {}

    KeyValueObject Whole() {
        KeyValueObject object;
        Content(object);
        if (!_rest.empty()) throw WireError("bytes after the end of the message");
        return object;
    }

private:
    KeyValue Value() {
        KeyValue value;
        OfNextKind([&]<std::size_t Kind>(std::in_place_index_t<Kind>) { Content(value.value.emplace<Kind>()); });
        return value;
    }

    void Content(std::monostate) {}
    void Content(KeyValue& value) { value = Value(); }
    void Content(bool& flag) { flag = Number<uint8_t>() != 0; }
    template <class T>
        requires std::is_arithmetic_v<T>
    void Content(T& number) {
        number = Number<T>();
    }
    void Content(std::string& text) { text = Text(); }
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

KeyValueBytes::KeyValueBytes(std::string_view object) {
    Checker checker(object);
    checker.Object();
    if (!checker.Rest().empty()) throw WireError("bytes after the end of the message");
    auto bytes = std::make_shared<const std::string>(checker.HasEqualKeys() ? Encode(Decode(object)) : object);
    _bytes = {bytes, bytes->data()};
}

KeyValueBytes::operator JsonView() const {
    static_assert(std::is_same_v<std::variant_alternative_t<std::size_t(JsonView::Kind::Object), KeyValue::Variant>,
                                 KeyValueObject>);
    static constexpr char empty[4] = {};
    return {_bytes ? _bytes.get() : empty, JsonView::Kind::Object};
}

KeyValueObject KeyValueBytes::Read() const {
    const JsonView json = *this;
    return Decode({json.Bytes(), json.End()});
}

KeyValueBytes KeyValueBytes::Inner(std::string_view key) const {
    KeyValueBytes inner;
    if (const JsonView json = JsonView(*this)[key]; json.IsObject()) inner._bytes = {_bytes, json.Bytes()};
    return inner;
}

}
