#include "runtime/data/Json.h"

#include "runtime/data/KeyValueObject.h"
#include "runtime/data/NumberText.h"

#include <boost/json.hpp>
#include <boost/json/basic_parser_impl.hpp>

namespace Runtime {

namespace json = boost::json;

namespace {

constexpr std::size_t MaxDepth = 256;

// Builds the tree as the library's own parser does, except that it reads decimals exactly: the library is off by one in
// the last place for some, and balances are compared.
class TreeBuilder {
public:
    static constexpr std::size_t max_object_size = json::object::max_size();
    static constexpr std::size_t max_array_size = json::array::max_size();
    static constexpr std::size_t max_key_size = json::string::max_size();
    static constexpr std::size_t max_string_size = json::string::max_size();

    explicit TreeBuilder(json::storage_ptr memory) { _stack.reset(std::move(memory)); }
    json::value Release() { return _stack.release(); }

    using Error = json::error_code;
    bool on_document_begin(Error&) { return true; }
    bool on_document_end(Error&) { return true; }
    bool on_object_begin(Error&) { return true; }
    bool on_object_end(std::size_t count, Error&) { return _stack.push_object(count), true; }
    bool on_array_begin(Error&) { return true; }
    bool on_array_end(std::size_t count, Error&) { return _stack.push_array(count), true; }
    bool on_key_part(json::string_view part, std::size_t, Error&) { return _stack.push_chars(part), true; }
    bool on_key(json::string_view part, std::size_t, Error&) { return _stack.push_key(part), true; }
    bool on_string_part(json::string_view part, std::size_t, Error&) { return _stack.push_chars(part), true; }
    bool on_string(json::string_view part, std::size_t, Error&) { return _stack.push_string(part), true; }
    bool on_number_part(json::string_view, Error&) { return true; }
    bool on_int64(std::int64_t number, json::string_view, Error&) { return _stack.push_int64(number), true; }
    bool on_uint64(std::uint64_t number, json::string_view, Error&) { return _stack.push_uint64(number), true; }
    bool on_double(double number, json::string_view text, Error& error) {
        auto exact = TextToNumber(text);
        if (!exact && !std::isfinite(number)) {
            error = json::error::exponent_overflow;
            return false;
        }
        _stack.push_double(exact.value_or(number));
        return true;
    }
    bool on_bool(bool flag, Error&) { return _stack.push_bool(flag), true; }
    bool on_null(Error&) { return _stack.push_null(), true; }
    bool on_comment_part(json::string_view, Error&) { return true; }
    bool on_comment(json::string_view, Error&) { return true; }

private:
    json::value_stack _stack;
};

std::string PlaceIn(std::string_view text, std::size_t position) {
    auto before = text.substr(0, position);
    auto line = std::count(before.begin(), before.end(), '\n') + 1;
    auto column = before.size() - (before.rfind('\n') + 1) + 1;
    return "line " + std::to_string(line) + ", column " + std::to_string(column);
}

// What stands behind the slash for each character: none for most, 'u' for those that are written as numbers.
constexpr auto Escapes = [] {
    std::array<char, 256> escapes{};
    for (std::size_t c = 0; c < 0x20; ++c)
        escapes[c] = 'u';
    escapes['"'] = '"';
    escapes['\\'] = '\\';
    escapes['\n'] = 'n';
    escapes['\r'] = 'r';
    escapes['\t'] = 't';
    return escapes;
}();

void WriteText(std::string& out, std::string_view text) {
    out += '"';
    const char *from = text.data(), *end = from + text.size();
    for (const char* c = from; c != end; ++c) {
        const char escape = Escapes[static_cast<unsigned char>(*c)];
        if (!escape) continue;
        out.append(from, c);
        from = c + 1;
        if (escape == 'u') {
            constexpr std::string_view digits = "0123456789abcdef";
            const char number[] = {'\\', 'u', '0', '0', digits[std::size_t(*c >> 4)], digits[std::size_t(*c & 15)]};
            out.append(number, sizeof number);
        } else {
            const char pair[] = {'\\', escape};
            out.append(pair, sizeof pair);
        }
    }
    out.append(from, end);
    out += '"';
}

// `indent` is none for a single line.
void WriteValue(std::string& out, const json::value& value, std::optional<int> indent) {
    auto newLine = [&](int more) {
        if (indent) out += '\n', out.append(std::size_t(*indent + more) * 4, ' ');
    };
    auto inner = indent ? std::optional(*indent + 1) : std::nullopt;
    switch (value.kind()) {
    case json::kind::null:
        out += "null";
        break;
    case json::kind::bool_:
        out += value.get_bool() ? "true" : "false";
        break;
    case json::kind::int64:
        out += std::to_string(value.get_int64());
        break;
    case json::kind::uint64:
        out += std::to_string(value.get_uint64());
        break;
    case json::kind::double_:
        if (std::isfinite(value.get_double()))
            AppendNumber(out, value.get_double());
        else
            out += "null";
        break;
    case json::kind::string:
        WriteText(out, value.get_string());
        break;
    case json::kind::array: {
        out += '[';
        const char* separator = "";
        for (auto& item : value.get_array()) {
            out += separator;
            newLine(1);
            WriteValue(out, item, inner);
            separator = ",";
        }
        if (!value.get_array().empty()) newLine(0);
        out += ']';
        break;
    }
    case json::kind::object: {
        out += '{';
        const char* separator = "";
        for (auto& [key, item] : value.get_object()) {
            out += separator;
            newLine(1);
            WriteText(out, key);
            out += indent ? ": " : ":";
            WriteValue(out, item, inner);
            separator = ",";
        }
        if (!value.get_object().empty()) newLine(0);
        out += '}';
        break;
    }
    }
}

void MergeMissingInto(json::value& target, const json::value& defaults) {
    if (!target.is_object() || !defaults.is_object()) return;
    for (auto& [key, value] : defaults.get_object())
        if (auto* present = target.get_object().if_contains(key))
            MergeMissingInto(*present, value);
        else
            target.get_object().emplace(key, value);
}

}

// --- views

bool JsonView::IsNull() const {
    return _value && _value->is_null();
}
bool JsonView::IsObject() const {
    return _value && _value->is_object();
}
bool JsonView::IsArray() const {
    return _value && _value->is_array();
}
bool JsonView::IsText() const {
    return _value && _value->is_string();
}
bool JsonView::IsNumber() const {
    return _value && _value->is_number();
}
bool JsonView::IsInteger() const {
    return _value && _value->is_int64();
}
bool JsonView::IsBool() const {
    return _value && _value->is_bool();
}

std::size_t JsonView::Count() const {
    if (IsObject()) return _value->get_object().size();
    return IsArray() ? _value->get_array().size() : 0;
}

JsonView JsonView::operator[](std::string_view key) const {
    return IsObject() ? _value->get_object().if_contains(key) : nullptr;
}

JsonView JsonView::operator[](std::size_t index) const {
    if (index >= Count()) return nullptr;
    return IsArray() ? &_value->get_array()[index] : &(_value->get_object().begin() + std::ptrdiff_t(index))->value();
}

std::string_view JsonView::KeyAt(std::size_t index) const {
    if (!IsObject() || index >= Count()) return {};
    return (_value->get_object().begin() + std::ptrdiff_t(index))->key();
}

std::string_view JsonView::Text(std::string_view fallback) const {
    return IsText() ? std::string_view(_value->get_string()) : fallback;
}

int64_t JsonView::Integer(int64_t fallback) const {
    return TryInteger().value_or(fallback);
}

std::optional<int64_t> JsonView::TryInteger() const {
    if (!_value) return std::nullopt;
    switch (_value->kind()) {
    case json::kind::int64:
        return _value->get_int64();
    case json::kind::double_:
        return WholeNumber(_value->get_double());
    case json::kind::string:
        return TextToInteger(Text());
    default:
        return std::nullopt; // an unsigned one is beyond the range
    }
}

std::optional<uint64_t> JsonView::TryUnsigned() const {
    if (_value && _value->is_uint64()) return _value->get_uint64();
    auto number = TryInteger();
    return number && *number >= 0 ? std::optional(uint64_t(*number)) : std::nullopt;
}

double JsonView::Number(double fallback) const {
    return TryNumber().value_or(fallback);
}

std::optional<double> JsonView::TryNumber() const {
    if (!_value) return std::nullopt;
    switch (_value->kind()) {
    case json::kind::int64:
        return double(_value->get_int64());
    case json::kind::uint64:
        return double(_value->get_uint64());
    case json::kind::double_:
        return _value->get_double();
    case json::kind::string:
        return TextToNumber(Text());
    default:
        return std::nullopt;
    }
}

bool JsonView::Bool(bool fallback) const {
    return TryBool().value_or(fallback);
}

std::optional<bool> JsonView::TryBool() const {
    if (IsBool()) return _value->get_bool();
    if (Text() == "true" || Text() == "True") return true;
    if (Text() == "false" || Text() == "False") return false;
    if (IsNumber()) return TryNumber() != 0.0;
    return std::nullopt;
}

std::string JsonView::Write(bool indented) const {
    std::string out;
    if (_value) WriteValue(out, *_value, indented ? std::optional(0) : std::nullopt);
    return out;
}

void JsonView::WriteTo(std::string& text) const {
    if (_value) WriteValue(text, *_value, std::nullopt);
}

// --- trees

Json::Json() : _value(std::make_unique<json::value>()) {}
Json::Json(JsonView copied) : Json() {
    if (copied.Exists()) *_value = *copied.Value();
}
Json::Json(const Json& other) : Json(other.View()) {}
Json::Json(Json&& other) noexcept = default;
Json& Json::operator=(Json other) noexcept {
    _value = std::move(other._value);
    return *this;
}
Json::~Json() = default;

Json Json::Object() {
    Json json;
    json._value->emplace_object();
    return json;
}
Json Json::Array() {
    Json json;
    json._value->emplace_array();
    return json;
}
Json Json::Of(std::string_view text) {
    Json json;
    *json._value = text;
    return json;
}
Json Json::Of(int64_t number) {
    Json json;
    *json._value = number;
    return json;
}
Json Json::Of(double number) {
    Json json;
    *json._value = number;
    return json;
}
Json Json::OfFloat(float number) {
    return Of(FloatToDouble(number));
}
Json Json::Of(bool flag) {
    Json json;
    *json._value = flag;
    return json;
}

static json::value ParseValue(std::string_view text, bool allowComments, json::storage_ptr memory = {}) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    if (text.starts_with(byteOrderMark)) text.remove_prefix(byteOrderMark.size());

    json::parse_options options;
    options.max_depth = MaxDepth;
    options.allow_comments = allowComments;
    json::basic_parser<TreeBuilder> parser(options, std::move(memory));
    json::error_code error;
    std::size_t read = parser.write_some(false, text.data(), text.size(), error);
    if (!error && read < text.size()) error = json::error::extra_data;
    if (error) throw JsonError(PlaceIn(text, read) + ": " + error.message());
    return parser.handler().Release();
}

Json Json::Parse(std::string_view text, bool allowComments) {
    Json result;
    *result._value = ParseValue(text, allowComments);
    return result;
}

struct JsonDocument::Data {
    Data(std::string_view text, bool allowComments)
        : memory(text.size()), value(ParseValue(text, allowComments, &memory)) {}
    explicit Data(const KeyValueObject& message) : memory(first, sizeof first), value(&memory) {
        message.WriteTo(value);
    }
    unsigned char first[896]; // enough for most messages, and little enough to be had fast
    json::monotonic_resource memory;
    json::value value;
};

JsonDocument::JsonDocument(std::string_view text, bool allowComments)
    : _data(std::make_unique<Data>(text, allowComments)) {}
JsonDocument::JsonDocument(const KeyValueObject& message) : _data(std::make_unique<Data>(message)) {}
JsonDocument::~JsonDocument() = default;
JsonDocument::operator JsonView() const {
    return &_data->value;
}

JsonView Json::View() const {
    return _value.get();
}

void Json::Set(std::string_view key, Json value) {
    if (_value->is_null()) _value->emplace_object();
    if (!_value->is_object()) throw JsonError("only objects have members");
    _value->get_object().insert_or_assign(key, std::move(*value._value));
}

void Json::Add(Json value) {
    if (_value->is_null()) _value->emplace_array();
    if (!_value->is_array()) throw JsonError("only arrays have items");
    _value->get_array().push_back(std::move(*value._value));
}

void Json::Remove(std::string_view key) {
    if (!_value->is_object()) return;
    auto& members = _value->get_object();
    if (auto found = members.find(key); found != members.end()) members.stable_erase(found);
}

void Json::MergeMissing(JsonView defaults) {
    if (defaults.Exists()) MergeMissingInto(*_value, *defaults.Value());
}

}
