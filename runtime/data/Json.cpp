/*
 * Reads, changes and writes JSON. Text is parsed into a tree of the library's values, owned by
 * Json, which can be changed, or by JsonDocument, which can only be read. JsonView looks at either
 * such a tree or the packed bytes of a message and gives the same answers for both; JsonEntries
 * walks the members or items of both. Views own nothing, so they and the texts they return are
 * good only while the tree or the bytes live and stay unchanged. Reading through a view does not
 * throw for a wrong kind or a missing member, while parsing bad text and adding to the wrong kind
 * throw JsonError.
 */
#include "runtime/data/Json.h"

#include "runtime/data/NumberText.h"

#include <boost/json.hpp>
#include <boost/json/basic_parser_impl.hpp>

#include <charconv>

namespace Runtime {

namespace json = boost::json;

namespace {

// Deeper text fails to parse, which also bounds the recursion of writing and merging for trees
// that were parsed.
constexpr std::size_t MaxDepth = 256;

template <class T>
void AppendInteger(std::string& out, T number) {
    // The longest 64-bit number takes 20 characters with its sign, so to_chars cannot run out of
    // room.
    char digits[24];
    out.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

// Builds the tree as the library's own parser does, except that it reads decimals exactly: the library is off by one in
// the last place for some, and balances are compared.
class TreeBuilder {
public:
    // The library's parser asks its handler for these limits and for the functions below by name,
    // so neither can be renamed.
    static constexpr std::size_t max_object_size = json::object::max_size();
    static constexpr std::size_t max_array_size = json::array::max_size();
    static constexpr std::size_t max_key_size = json::string::max_size();
    static constexpr std::size_t max_string_size = json::string::max_size();

    // Sets where the finished tree will take its memory, before the first value is pushed.
    explicit TreeBuilder(json::storage_ptr memory) { _stack.reset(std::move(memory)); }
    json::value Release() { return _stack.release(); }

    using Error = json::error_code;
    bool on_document_begin(Error&) { return true; }
    bool on_document_end(Error&) { return true; }
    bool on_object_begin(Error&) { return true; }
    // The members lie on the stack as keys and values; this replaces the last count pairs by one
    // object. Arrays work alike.
    bool on_object_end(std::size_t count, Error&) { return _stack.push_object(count), true; }
    bool on_array_begin(Error&) { return true; }
    bool on_array_end(std::size_t count, Error&) { return _stack.push_array(count), true; }
    // Long or escaped texts come in pieces, which the stack gathers until on_key or on_string
    // brings the last one.
    bool on_key_part(json::string_view part, std::size_t, Error&) { return _stack.push_chars(part), true; }
    bool on_key(json::string_view part, std::size_t, Error&) { return _stack.push_key(part), true; }
    bool on_string_part(json::string_view part, std::size_t, Error&) { return _stack.push_chars(part), true; }
    bool on_string(json::string_view part, std::size_t, Error&) { return _stack.push_string(part), true; }
    // ParseValue hands the text over in one piece, so on_double gets a number's text whole and
    // nothing has to be kept here.
    bool on_number_part(json::string_view, Error&) { return true; }
    bool on_int64(std::int64_t number, json::string_view, Error&) { return _stack.push_int64(number), true; }
    bool on_uint64(std::uint64_t number, json::string_view, Error&) { return _stack.push_uint64(number), true; }
    bool on_double(double number, json::string_view text, Error& error) {
        // The text is read again for the exact value. If that gives none, the library's number
        // stands in, unless it is not finite, which fails the parse.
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
    // These three were marked 'u' by the loop above and get their short forms instead, so they
    // must come after it.
    escapes['\n'] = 'n';
    escapes['\r'] = 'r';
    escapes['\t'] = 't';
    return escapes;
}();

void WriteText(std::string& out, std::string_view text) {
    constexpr std::size_t most = 128, longest = 6; // characters at a time, and what one may become
    // Room for a full block in which each character becomes six, and for the two quotes, of which
    // the first block holds one and the last block the other.
    char written[most * longest + 2];
    char* end = written;
    *end++ = '"';
    for (;;) {
        for (char c : text.substr(0, most)) {
            const char escape = Escapes[static_cast<unsigned char>(c)];
            // Bytes from 0x80 up pass here too, so UTF-8 is copied unchanged and may be split
            // between two blocks.
            if (!escape) {
                *end++ = c;
                continue;
            }
            *end++ = '\\';
            *end++ = escape;
            if (escape == 'u') {
                constexpr std::string_view digits = "0123456789abcdef";
                for (char digit : {'0', '0', digits[std::size_t(c >> 4)], digits[std::size_t(c & 15)]})
                    *end++ = digit;
            }
        }
        // Tested after the block is written, so an empty text still gets its two quotes.
        if (text.size() <= most) break;
        text.remove_prefix(most);
        out.append(written, end);
        end = written;
    }
    *end++ = '"';
    out.append(written, end);
}

// What the target has wins, even a null or a value of another kind; only objects on both sides are
// merged deeper. {"a":{"x":1}} with defaults {"a":{"x":2,"y":3},"b":4} becomes
// {"a":{"x":1,"y":3},"b":4}.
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

// A message was checked when it came, so its bytes are read as they stand (KeyValueCodec.cpp says how they are made).
template <class T>
static T ReadBytes(const char* bytes) {
    // Copied, because numbers in a message may lie at addresses that are not aligned for their
    // type.
    T number;
    std::memcpy(&number, bytes, sizeof number);
    return number;
}
// Texts, lists and objects in a message begin with a count of this size.
static constexpr std::size_t CountSize = sizeof(uint32_t);

// The count is in bytes, and no zero follows the text, so the result must not be used as a C
// string.
static std::string_view ReadText(const char* bytes) {
    return {bytes + CountSize, ReadBytes<uint32_t>(bytes)};
}

JsonView::Kind JsonView::WhatKind() const {
    // Views into a message carry their kind themselves. InTree says that _at points to a library
    // value, whose kind has to be looked up, or is null for a value that does not exist.
    if (_kind != Kind::InTree) return _kind;
    if (!_at) return Kind::Missing;
    using enum Kind;
    // Indexed by the library's number for the kind. Integers of a tree come out as Long, so Int is
    // found in messages alone.
    constexpr Kind kinds[] = {Null, Bool, Long, Unsigned, Double, Text, Array, Object}; // in the library's order
    static_assert(int(json::kind::null) == 0 && int(json::kind::uint64) == 3 && int(json::kind::object) == 7);
    return kinds[std::size_t(Value().kind())];
}

// The first byte behind this value, for views into a message. The text "abc" takes 4 + 3 = 7
// bytes, a list of three Ints 4 + 3 * 4 = 16.
const char* JsonView::End() const {
    switch (_kind) {
    case Kind::Bool:
        return Bytes() + 1;
    case Kind::Int:
        return Bytes() + 4;
    case Kind::Long:
    case Kind::Double:
        return Bytes() + 8;
    case Kind::Text:
    case Kind::Bools:
        return Bytes() + CountSize + ReadBytes<uint32_t>(Bytes());
    case Kind::Ints:
        return Bytes() + CountSize + std::size_t(ReadBytes<uint32_t>(Bytes())) * 4;
    case Kind::Longs:
    case Kind::Doubles:
        return Bytes() + CountSize + std::size_t(ReadBytes<uint32_t>(Bytes())) * 8;
    case Kind::Texts:
    case Kind::Array:
    case Kind::Object: {
        // The sizes of these are not stored, so each entry has to be walked, nested ones by
        // recursion. The cost grows with the contents.
        const char* end = Bytes() + CountSize;
        for (auto left = ReadBytes<uint32_t>(Bytes()); left; --left) {
            if (_kind != Kind::Array) end += CountSize + ReadBytes<uint32_t>(end); // a key, or a text
            if (_kind == Kind::Texts) continue;
            // In arrays and objects a byte with the kind stands before each value; the lists of
            // one kind do without.
            const Kind kind = Kind(*end);
            end = JsonView(end + 1, kind).End();
        }
        return end;
    }
    default:
        // Null has no bytes behind its kind.
        return Bytes();
    }
}

JsonEntries::JsonEntries(JsonView container) : _left(container.Count()), _isObject(container.IsObject()) {
    using enum JsonView::Kind;
    // An empty container has nothing to read, and the bytes behind its count belong to something
    // else.
    if (_left == 0) return;
    if (container._kind == InTree) {
        _kind = InTree;
        _next = _isObject ? static_cast<const void*>(container.Value().get_object().begin())
                          : container.Value().get_array().data();
    } else {
        // The list kinds follow the kinds of their items in the same order, so one distance turns
        // Bools into Bool and Texts into Text. New kinds in the enum must keep that. In _kind,
        // Missing means that each item names its own kind.
        constexpr auto beforeLists = int(Bools) - int(Bool);
        _kind = container._kind < Array ? JsonView::Kind(int(container._kind) - beforeLists) : Missing;
        _next = container.Bytes() + CountSize;
    }
    Read();
}

void JsonEntries::Read() {
    if (_kind == JsonView::Kind::InTree) {
        if (_isObject) {
            // In a tree the next place is known at once. In a message _next stays at this entry
            // until the step forward, which asks the value for its end.
            auto* member = static_cast<const json::key_value_pair*>(_next);
            _entry = {member->key(), &member->value()};
            _next = member + 1;
        } else {
            auto* item = static_cast<const json::value*>(_next);
            _entry.value = item;
            _next = item + 1;
        }
        return;
    }
    auto* bytes = static_cast<const char*>(_next);
    if (_isObject) {
        _entry.key = ReadText(bytes);
        // Behind the key stands the value, with its kind byte first.
        bytes += CountSize + _entry.key.size();
    }
    _entry.value =
        _kind == JsonView::Kind::Missing ? JsonView(bytes + 1, JsonView::Kind(*bytes)) : JsonView(bytes, _kind);
}

void JsonEntries::operator++() {
    // Nothing is read behind the last entry, and its end is not worked out either. A count of zero
    // marks the end of the walk.
    if (--_left == 0) return;
    if (_kind != JsonView::Kind::InTree) _next = _entry.value.End();
    Read();
}

bool JsonView::IsNull() const {
    return WhatKind() == Kind::Null;
}
bool JsonView::IsObject() const {
    return WhatKind() == Kind::Object;
}
bool JsonView::IsArray() const {
    const Kind kind = WhatKind();
    // Relies on the list kinds and Array standing side by side in the enum.
    return kind >= Kind::Bools && kind <= Kind::Array;
}
bool JsonView::IsText() const {
    return WhatKind() == Kind::Text;
}
bool JsonView::IsNumber() const {
    const Kind kind = WhatKind();
    // Unsigned stands outside the range from Int to Double and is asked for by itself.
    return (kind >= Kind::Int && kind <= Kind::Double) || kind == Kind::Unsigned;
}
bool JsonView::IsInteger() const {
    const Kind kind = WhatKind();
    // Unsigned is left out because TryInteger has no value for it.
    return kind == Kind::Int || kind == Kind::Long;
}
bool JsonView::IsBool() const {
    return WhatKind() == Kind::Bool;
}

std::size_t JsonView::Count() const {
    const Kind kind = WhatKind();
    // Values that hold no others count as empty, so callers may loop without asking for the kind.
    if (kind < Kind::Bools || kind > Kind::Object) return 0;
    if (_kind != Kind::InTree) return ReadBytes<uint32_t>(Bytes());
    return kind == Kind::Object ? Value().get_object().size() : Value().get_array().size();
}

JsonView JsonView::operator[](std::string_view key) const {
    // A null pointer becomes a view of kind Missing, which can be asked for members again, so a
    // chain of lookups needs no checks between.
    if (!IsObject()) return nullptr;
    if (_kind == Kind::InTree) return Value().get_object().if_contains(key);
    // Messages have no index: each lookup walks the members from the first. Where many are needed,
    // one walk over Entries is cheaper.
    for (auto& entry : Entries())
        if (entry.key == key) return entry.value;
    return nullptr;
}

static JsonEntry EntryAt(JsonView container, std::size_t index) {
    for (auto& entry : container.Entries())
        if (index-- == 0) return entry;
    return {};
}

JsonView JsonView::operator[](std::size_t index) const {
    if (index >= Count()) return nullptr;
    // In a message this walks up to the index, so a loop by index takes quadratic time there;
    // Entries does not.
    if (_kind != Kind::InTree) return EntryAt(*this, index).value;
    // Objects can be indexed as well and give the member's value; KeyAt has the matching key.
    return IsArray() ? &Value().get_array()[index] : &(Value().get_object().begin() + std::ptrdiff_t(index))->value();
}

std::string_view JsonView::KeyAt(std::size_t index) const {
    if (!IsObject() || index >= Count()) return {};
    if (_kind != Kind::InTree) return EntryAt(*this, index).key;
    return (Value().get_object().begin() + std::ptrdiff_t(index))->key();
}

std::string_view JsonView::Text(std::string_view fallback) const {
    if (!IsText()) return fallback;
    return _kind == Kind::InTree ? std::string_view(Value().get_string()) : ReadText(Bytes());
}

int64_t JsonView::Integer(int64_t fallback) const {
    return TryInteger().value_or(fallback);
}

// Accepts more than IsInteger does: doubles that WholeNumber takes and texts that read as integers
// also give a value.
std::optional<int64_t> JsonView::TryInteger() const {
    switch (WhatKind()) {
    case Kind::Int:
        return ReadBytes<int32_t>(Bytes());
    case Kind::Long:
        return _kind == Kind::InTree ? Value().get_int64() : ReadBytes<int64_t>(Bytes());
    case Kind::Double:
        return WholeNumber(*TryNumber());
    case Kind::Text:
        return TextToInteger(Text());
    default:
        return std::nullopt; // an unsigned one is beyond the range
    }
}

std::optional<uint64_t> JsonView::TryUnsigned() const {
    // Only a tree yields this kind here, so the value is taken from it directly.
    if (WhatKind() == Kind::Unsigned) return Value().get_uint64();
    auto number = TryInteger();
    // Zero is accepted; a negative number gives none and does not wrap around.
    return number && *number >= 0 ? std::optional(uint64_t(*number)) : std::nullopt;
}

double JsonView::Number(double fallback) const {
    return TryNumber().value_or(fallback);
}

std::optional<double> JsonView::TryNumber() const {
    switch (WhatKind()) {
    case Kind::Int:
    case Kind::Long:
        // Integers beyond 2 to the 53rd may be rounded to the nearest double.
        return double(*TryInteger());
    case Kind::Unsigned:
        return double(Value().get_uint64());
    case Kind::Double:
        return _kind == Kind::InTree ? Value().get_double() : ReadBytes<double>(Bytes());
    case Kind::Text:
        return TextToNumber(Text());
    default:
        return std::nullopt;
    }
}

bool JsonView::Bool(bool fallback) const {
    return TryBool().value_or(fallback);
}

std::optional<bool> JsonView::TryBool() const {
    if (IsBool()) return _kind == Kind::InTree ? Value().get_bool() : *Bytes() != 0;
    // Text() is empty for other kinds and then matches none of these. Only these two spellings
    // count; the text "1" gives no answer, while the number 1 is true.
    if (Text() == "true" || Text() == "True") return true;
    if (Text() == "false" || Text() == "False") return false;
    if (IsNumber()) return TryNumber() != 0.0;
    return std::nullopt;
}

std::string JsonView::Write(bool indented) const {
    std::string out;
    Write(out, indented ? std::optional(0) : std::nullopt);
    return out;
}

void JsonView::WriteTo(std::string& text) const {
    Write(text, std::nullopt);
}

// `indent` is none for a single line.
void JsonView::Write(std::string& out, std::optional<int> indent) const {
    switch (WhatKind()) {
    case Kind::Missing:
    case Kind::InTree:
        // A value that does not exist leaves no trace, not even a null.
        return;
    case Kind::Null:
        out += "null";
        return;
    case Kind::Bool:
        out += Bool() ? "true" : "false";
        return;
    case Kind::Int:
    case Kind::Long:
        return AppendInteger(out, *TryInteger());
    case Kind::Unsigned:
        return AppendInteger(out, *TryUnsigned());
    case Kind::Double:
        // JSON has no way to write infinity or NaN.
        if (std::isfinite(*TryNumber()))
            AppendNumber(out, *TryNumber());
        else
            out += "null";
        return;
    case Kind::Text:
        return WriteText(out, Text());
    default:
        break;
    }
    const bool isObject = IsObject();
    auto newLine = [&](int more) {
        // Four blanks a level. Entries stand one level deeper than the brackets, hence the 1 for
        // them and the 0 for the closing one.
        if (indent) out += '\n', out.append(std::size_t(*indent + more) * 4, ' ');
    };
    auto inner = indent ? std::optional(*indent + 1) : std::nullopt;
    out += isObject ? '{' : '[';
    bool isFirst = true;
    for (auto& [key, value] : Entries()) {
        // Gives true once, for the first entry, so commas stand between entries and none at the
        // end.
        if (!std::exchange(isFirst, false)) out += ',';
        newLine(1);
        if (isObject) {
            WriteText(out, key);
            out += indent ? ": " : ":";
        }
        value.Write(out, inner);
    }
    // Still true when there were no entries: an empty container is written as {} or [] on one
    // line, even when indented.
    if (!isFirst) newLine(0);
    out += isObject ? '}' : ']';
}

// A deep copy of message bytes; Json's constructor copies trees without it. The library has no
// lists of one kind, so they all become plain arrays, and Int widens to 64 bits.
json::value JsonView::ToTree() const {
    switch (WhatKind()) {
    case Kind::Bool:
        return Bool();
    case Kind::Int:
    case Kind::Long:
        return Integer();
    case Kind::Double:
        return Number();
    case Kind::Text:
        return json::string(Text());
    case Kind::Object: {
        json::object members;
        members.reserve(Count());
        for (auto& [key, value] : Entries())
            members.emplace(key, value.ToTree());
        return members;
    }
    case Kind::Bools:
    case Kind::Ints:
    case Kind::Longs:
    case Kind::Doubles:
    case Kind::Texts:
    case Kind::Array: {
        json::array items;
        items.reserve(Count());
        for (auto& [key, value] : Entries())
            items.push_back(value.ToTree());
        return items;
    }
    default:
        return nullptr;
    }
}

// --- trees

Json::Json() : _value(std::make_unique<json::value>()) {}
// A view of kind Missing gives a null, like a Json made from nothing.
Json::Json(JsonView copied) : Json() {
    if (copied._kind != JsonView::Kind::InTree)
        *_value = copied.ToTree();
    else if (copied.Exists())
        *_value = copied.Value();
}
// By way of the view, which copes with a moved-from Json: that has no tree left, and its copy is a
// null.
Json::Json(const Json& other) : Json(other.View()) {}
Json::Json(Json&& other) noexcept = default;
// The parameter is taken by value, so this one function serves copies and moves, and assigning a
// Json to itself does no harm.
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
    // Some editors put this mark in front of UTF-8 text; the parser would refuse it. Places in
    // errors are counted from behind it.
    if (text.starts_with(byteOrderMark)) text.remove_prefix(byteOrderMark.size());

    json::parse_options options;
    options.max_depth = MaxDepth;
    options.allow_comments = allowComments;
    json::basic_parser<TreeBuilder> parser(options, std::move(memory));
    json::error_code error;
    // false says that no more text will come, so an unfinished value is an error instead of a
    // pause. The result is how much was read, which is where an error is reported.
    std::size_t read = parser.write_some(false, text.data(), text.size(), error);
    // The parser stops after one complete value without complaint, so "{} x" has to be refused
    // here.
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
    // Must stay in front of the value, which lives in it: it is made first and destroyed last. The
    // text's length is the size of its first block; it grows if the tree needs more, and frees all
    // at once.
    json::monotonic_resource memory;
    json::value value;
};

JsonDocument::JsonDocument(std::string_view text, bool allowComments)
    : _data(std::make_unique<Data>(text, allowComments)) {}
JsonDocument::~JsonDocument() = default;
JsonDocument::operator JsonView() const {
    // Good only as long as the document lives.
    return &_data->value;
}

JsonView Json::View() const {
    return _value.get();
}

void Json::Set(std::string_view key, Json value) {
    // A Json made from nothing becomes an object with its first member. Other kinds are refused,
    // so that no value is lost unnoticed.
    if (_value->is_null()) _value->emplace_object();
    if (!_value->is_object()) throw JsonError("only objects have members");
    // Replaces the value of a key that is there already, and takes the tree out of the argument
    // without copying it.
    _value->get_object().insert_or_assign(key, std::move(*value._value));
}

void Json::Add(Json value) {
    // The same for arrays: null becomes one with the first item.
    if (_value->is_null()) _value->emplace_array();
    if (!_value->is_array()) throw JsonError("only arrays have items");
    _value->get_array().push_back(std::move(*value._value));
}

void Json::Remove(std::string_view key) {
    if (!_value->is_object()) return;
    auto& members = _value->get_object();
    // The stable form keeps the order of the remaining members, which shows when they are written;
    // the plain erase would move the last one into the gap. A key that is not there changes
    // nothing.
    if (auto found = members.find(key); found != members.end()) members.stable_erase(found);
}

void Json::MergeMissing(JsonView defaults) {
    // MergeMissingInto knows trees only, so defaults from a message are copied into one first,
    // which lives until the inner call is done.
    if (defaults._kind != JsonView::Kind::InTree) return MergeMissing(Json(defaults));
    if (defaults.Exists()) MergeMissingInto(*_value, defaults.Value());
}

}
