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
class KeyValueObject;

// Reads a part of a tree that somebody else holds. Wrong kinds and missing members give nothing, never a crash.
class JsonView {
public:
    JsonView(const boost::json::value* value = nullptr) : _value(value) {}

    bool Exists() const { return _value != nullptr; }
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
    const boost::json::value* Value() const { return _value; }

private:
    const boost::json::value* _value;
};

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

// A text or a message that is read once, in half the time that a tree of its own takes:
//
//     auto lobby = FromJson<LobbyResponse>(JsonDocument(text));
class JsonDocument {
public:
    explicit JsonDocument(std::string_view text, bool allowComments = false); // as Json::Parse
    explicit JsonDocument(const KeyValueObject& message);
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
