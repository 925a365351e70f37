// JSON trees. The library behind them stays in the source file.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace boost::json {
class value;
}

namespace Runtime {

class Json;
class JsonEntries;

// Reads a part of what somebody else holds: of a tree, or of a message in its bytes (KeyValueBytes). Wrong kinds and
// missing members give nothing, never a crash.
class JsonView {
public:
    JsonView(const boost::json::value* value = nullptr) : _at(value) {}

    bool Exists() const { return _at != nullptr; }
    bool IsNull() const;
    bool IsObject() const;
    bool IsArray() const;
    bool IsText() const;
    bool IsNumber() const;
    bool IsInteger() const; // a number written without decimals, in the range of int64_t
    bool IsBool() const;

    std::size_t Count() const;                       // of an object's members or an array's items
    JsonView operator[](std::string_view key) const; // the last one of duplicate keys
    JsonView operator[](std::size_t index) const;
    std::string_view KeyAt(std::size_t index) const; // in the document's order
    JsonEntries Entries() const;                     // all of them: the way for messages, which have no index

    // With a fallback for what is missing or of the wrong kind. Numeric text reads as a number.
    std::string_view Text(std::string_view fallback = {}) const;
    int64_t Integer(int64_t fallback = 0) const;
    double Number(double fallback = 0) const;
    bool Bool(bool fallback = false) const;
    // None instead of a fallback. A whole decimal is an integer, numbers and "true" are a bool.
    std::optional<int64_t> TryInteger() const;
    std::optional<uint64_t> TryUnsigned() const;
    std::optional<double> TryNumber() const;
    std::optional<bool> TryBool() const;

    std::string Write(bool indented = false) const;
    void WriteTo(std::string& text) const; // at its end

private:
    friend class Json;
    friend class JsonEntries;
    friend class KeyValueBytes;
    // Those of a message first, by their tags there.
    enum class Kind : uint8_t {
        Null,
        Bool,
        Int,
        Long,
        Double,
        Text,
        Bools,
        Ints,
        Longs,
        Doubles,
        Texts,
        Array,
        Object,
        Unsigned,
        InTree,
        Missing
    };
    JsonView(const char* bytes, Kind kind) : _at(bytes), _kind(kind) {}

    Kind WhatKind() const; // never InTree
    const boost::json::value& Value() const { return *static_cast<const boost::json::value*>(_at); }
    const char* Bytes() const { return static_cast<const char*>(_at); }
    const char* End() const; // of the bytes
    void Write(std::string& out, std::optional<int> indent) const;
    boost::json::value ToTree() const;

    const void* _at;
    Kind _kind = Kind::InTree;
};

struct JsonEntry {
    std::string_view key; // none in an array
    JsonView value;
};
// for (auto& [key, value] : json.Entries())
class JsonEntries {
public:
    explicit JsonEntries(JsonView container);

    struct End {};
    JsonEntries begin() const { return *this; }
    End end() const { return {}; }
    bool operator!=(End) const { return _left > 0; }
    void operator++();
    const JsonEntry& operator*() const { return _entry; }

private:
    void Read();

    std::size_t _left;
    const void* _next = nullptr;
    JsonView::Kind _kind = JsonView::Kind::Missing; // of the items, where they have one in common
    bool _isObject;
    JsonEntry _entry;
};
inline JsonEntries JsonView::Entries() const {
    return JsonEntries(*this);
}

// A tree of its own, with value semantics.
class Json {
public:
    Json();
    explicit Json(JsonView copied);
    Json(const Json& other);
    Json(Json&& other) noexcept;
    Json& operator=(Json other) noexcept;
    ~Json();

    static Json Object();
    static Json Array();
    static Json Of(std::string_view text);
    static Json Of(const char* text) { return Of(std::string_view(text)); } // which would become a bool
    static Json Of(int64_t number);
    static Json Of(int number) { return Of(int64_t(number)); }
    static Json Of(double number);
    static Json OfFloat(float number); // the shortest text that reads as this float
    static Json Of(bool flag);
    // At most 256 levels deep. Throws JsonError, with the place.
    static Json Parse(std::string_view text, bool allowComments = false);

    operator JsonView() const { return View(); }
    JsonView View() const;
    JsonView operator[](std::string_view key) const { return View()[key]; }

    void Set(std::string_view key, Json value); // of an object; keeps the place of an existing key
    void Add(Json value);                       // to an array
    void Remove(std::string_view key);          // keeps the order of the others
    void MergeMissing(JsonView defaults);       // members that are absent here, at every level of objects

    boost::json::value& Value() { return *_value; }
    const boost::json::value& Value() const { return *_value; }

private:
    std::unique_ptr<boost::json::value> _value;
};

// A text that is read once, in half the time that a tree of its own takes:
//
//     auto lobby = FromJson<LobbyResponse>(JsonDocument(text));
class JsonDocument {
public:
    explicit JsonDocument(std::string_view text, bool allowComments = false); // as Json::Parse
    ~JsonDocument();
    JsonDocument(const JsonDocument&) = delete;

    operator JsonView() const;
    JsonView operator[](std::string_view key) const { return JsonView(*this)[key]; }

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

struct JsonError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}
