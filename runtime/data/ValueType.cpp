/*
 * Turns JSON into C++ values and back without knowing their types: it works on bare addresses, and
 * a ValueType's function pointers do the typed part. RecordInfo looks up an object's keys in a
 * hash table that Define must have built, then hands the member's address to that member's reader,
 * which may lead back into another record, list or map. While reading, JsonReader::Step objects on
 * the stack form a chain from the innermost place outwards, and a failure turns that chain into
 * the path in its message. Writing follows the same tables, with a returned bool saying whether a
 * value is worth keeping.
 */
#include "runtime/data/ValueType.h"

#include "runtime/data/NumberText.h"

#include <bit>
#include <cmath>

namespace Runtime {

// --- where a fault lies

std::string JsonReader::Path() const {
    std::string path;
    // The walk goes from the innermost step outwards, so parts are put in front. For item 2 of
    // bets in settings the path grows from "[2]" to "bets[2]" to "settings.bets[2]"; no dot goes
    // before a bracket.
    for (const Step* step = _last; step; step = step->_previous) {
        // A negative index marks a step made with a key.
        std::string part = step->_index < 0 ? std::string(step->_key) : "[" + std::to_string(step->_index) + "]";
        if (!path.empty() && !path.starts_with('[')) part += '.';
        path.insert(0, part);
    }
    return path;
}

void JsonReader::Fail(std::string_view problem) const {
    std::string path = Path();
    throw JsonError(path.empty() ? std::string(problem) : path + ": " + std::string(problem));
}

void JsonReader::FailKind(std::string_view wanted, JsonView found) const {
    constexpr std::size_t shown = 60;
    std::string text = found.Write();
    if (text.size() > shown) {
        auto end = shown;
        // text[end] is the first byte cut off. If it continues a UTF-8 letter, the cut moves back
        // to that letter's first byte, so a letter in bytes 59 and 60 is dropped whole.
        while ((text[end] & 0xC0) == 0x80) // not through the middle of a letter
            --end;
        text = text.substr(0, end) + "...";
    }
    Fail("expected " + std::string(wanted) + ", found " + (found.Exists() ? text : "nothing"));
}

// --- records

namespace {
std::vector<const RecordInfo*>& Records() {
    // Made at the first call, so Define may run while other files' globals are still being set up.
    static std::vector<const RecordInfo*> records;
    return records;
}
}

const std::vector<const RecordInfo*>& RecordInfo::All() {
    return Records();
}

// Fields are found by a hash of their keys' length and ends, which is enough to tell the keys of one record apart.
static std::size_t HashOf(std::string_view key) {
    auto at = [&](std::size_t i) { return std::size_t(static_cast<unsigned char>(key[i])); };
    // "bet" gives 3 + 98 * 7 + 101 * 31 + 116 * 127 = 18552, which is place 8 in a table of 16.
    return key.empty() ? 0 : key.size() + at(0) * 7 + at(key.size() / 2) * 31 + at(key.size() - 1) * 127;
}
static constexpr uint16_t NoField = 0xFFFF;

void RecordInfo::Define(const char* name, std::vector<RecordField> fields, const RecordInfo* base,
                        std::ptrdiff_t baseOffset) {
    // A power of two, so that FieldOf can mask where this function takes the remainder. Less than
    // a third of the places get filled: 5 fields have 16. The free ones are what ends a search for
    // an unknown key; without fields there is still one.
    std::vector<uint16_t> places(std::bit_ceil(fields.size() * 3 + 1), NoField);
    for (std::size_t i = 0; i < fields.size(); ++i) {
        auto place = HashOf(fields[i].key);
        // A taken place sends the field to the next one, wrapping at the end. FieldOf has to probe
        // in the same order.
        while (places[place % places.size()] != NoField)
            ++place;
        places[place % places.size()] = uint16_t(i);
        _hasRequired = _hasRequired || fields[i].required;
    }
    _name = name;
    // The places hold indices into this list, so its order must stay as it was when they were
    // computed. The keys are views, and their text must live as long as the record's description.
    _fields = new std::vector(std::move(fields));
    _places = new std::vector(std::move(places));
    _base = base;
    _baseOffset = baseOffset;
    Records().push_back(this);
}

const RecordField* RecordInfo::FieldOf(std::string_view key) const {
    for (auto place = HashOf(key);; ++place) {
        auto index = (*_places)[place & (_places->size() - 1)];
        if (index == NoField) return nullptr;
        // Different keys can share a hash, so the key itself decides.
        if ((*_fields)[index].key == key) return &(*_fields)[index];
    }
}

void RecordInfo::Read(void* record, JsonView json, JsonReader& reader) const {
    if (!json.IsObject()) reader.FailKind("an object", json);
    // Required members are checked at all levels before anything is stored, so a missing one
    // leaves the record untouched. A value of the wrong kind is found later, when earlier members
    // have already been filled.
    for (auto* level = this; level; level = level->_base)
        if (!level->IsDefined())
            reader.Fail("a record without JSON_FIELDS");
        else if (level->_hasRequired)
            level->CheckRequired(json, reader);
    for (auto& [key, value] : json.Entries()) {
        auto* place = static_cast<char*>(record);
        // The offset to the base belongs to the derived level, so it is added before level moves
        // on. The search does not stop at a match: a key known to both a class and its base is
        // read into both. Keys that no level knows are skipped.
        for (auto* level = this; level; place += level->_baseOffset, level = level->_base) {
            auto* field = level->FieldOf(key);
            if (!field || (value.IsNull() && !field->type->readsNull)) continue;
            JsonReader::Step step(reader, key);
            field->type->read(place + field->offset, value, reader);
        }
    }
}

void RecordInfo::CheckRequired(JsonView json, JsonReader& reader) const {
    for (auto& field : *_fields) {
        if (!field.required) continue;
        const JsonView value = json[field.key];
        // Puts the absent key into the path, so that the message names it.
        JsonReader::Step step(reader, field.key);
        // Null counts as missing here even for an optional, although its reader would take null.
        if (!value.Exists() || value.IsNull()) reader.Fail("missing");
    }
}

void RecordInfo::Write(const void* record, Json& out, JsonMembers members) const {
    if (!IsDefined()) throw JsonError("a record without JSON_FIELDS cannot be written");
    // An object that is already there is kept, which lets the base and the derived class add their
    // members to the same one.
    if (!out.View().IsObject()) out = Json::Object();
    if (_base) _base->Write(static_cast<const char*>(record) + _baseOffset, out, members);
    for (auto& field : *_fields)
        Values::WriteMember(static_cast<const char*>(record) + field.offset, *field.type, field.key, out, members);
}

void RecordInfo::Relink(void* record) const {
    // Unlike Write, this passes over a level that was not defined instead of throwing.
    if (_base) _base->Relink(static_cast<char*>(record) + _baseOffset);
    if (!_fields) return;
    for (auto& field : *_fields)
        if (field.type->relink) field.type->relink(static_cast<char*>(record) + field.offset);
}

// --- single values

namespace Values {

int64_t ReadInteger(JsonView json, JsonReader& reader, int64_t least, int64_t most) {
    auto number = json.TryInteger();
    if (!number) reader.FailKind("a whole number", json);
    // Out of range is a failure, not a wrap: 300 for a uint8_t, whose most is 255, ends here.
    if (*number < least || *number > most) reader.FailKind("a smaller number", json);
    return *number;
}

uint64_t ReadUnsigned(JsonView json, JsonReader& reader, uint64_t most) {
    constexpr uint64_t half = uint64_t(std::numeric_limits<int64_t>::max());
    // Limits that fit in int64_t share the signed path, with 0 as the least. Larger ones need
    // TryUnsigned, as their upper half has no int64_t.
    if (most <= half) return uint64_t(ReadInteger(json, reader, 0, int64_t(most)));
    if (auto number = json.TryUnsigned()) return *number;
    reader.FailKind("a whole number of at least 0", json);
}

double ReadNumber(JsonView json, JsonReader& reader) {
    auto number = json.TryNumber();
    if (!number) reader.FailKind("a number", json);
    // The wire has numbers that JSON has not, and what a float cannot hold would become one of them.
    if (!(std::abs(*number) <= double(std::numeric_limits<float>::max()))) reader.FailKind("a smaller number", json);
    return *number;
}

bool ReadBool(JsonView json, JsonReader& reader) {
    auto flag = json.TryBool();
    if (!flag) reader.FailKind("true or false", json);
    return *flag;
}

char ReadCharacter(JsonView json, JsonReader& reader) {
    // Counts bytes, so a letter that takes two in UTF-8 is refused.
    if (json.Text().size() != 1) reader.FailKind("one character", json);
    return json.Text().front();
}

std::string_view ReadText(JsonView json, JsonReader& reader, std::string& buffer) {
    if (json.IsText()) return json.Text();
    if (!json.IsNumber() && !json.IsBool()) reader.FailKind("text", json);
    // The result then points into buffer, which the caller must keep for as long as it uses the
    // view.
    return buffer = json.Write();
}

long long ReadEnum(JsonView json, JsonReader& reader, std::span<const EnumEntry> entries) {
    for (auto& entry : entries)
        if (json.IsText() && entry.name == json.Text()) return entry.value;
    auto number = json.TryInteger();
    // A number is accepted even if no entry has it, as long as it fits in an int.
    if (number && *number == int(*number)) return *number;
    std::string names;
    for (auto& entry : entries)
        names += (names.empty() ? "one of " : ", ") + std::string(entry.name);
    reader.FailKind(names.empty() ? "an enumeration's number" : names, json);
}

Json WriteEnum(int64_t value, std::span<const EnumEntry> entries) {
    for (auto& entry : entries)
        if (entry.value == value) return Json::Of(entry.name);
    // A value without a name goes out as its number, which ReadEnum takes back.
    return Json::Of(value);
}

// --- lists and maps

std::size_t CountItems(JsonView json, JsonReader& reader) {
    if (!json.IsArray()) reader.FailKind("a list", json);
    return json.Count();
}

// Does not compare the JSON's length with items.count: the caller must have made room for
// CountItems of the same JSON.
void ReadItems(Items items, JsonView json, JsonReader& reader) {
    std::size_t i = 0;
    for (auto& [key, value] : json.Entries()) {
        JsonReader::Step step(reader, i);
        if (!value.IsNull()) items.type.read(static_cast<char*>(items.first) + i * items.size, value, reader);
        // Counts nulls too, so later items keep their positions: [1, null, 3] leaves the middle
        // one at its default.
        ++i;
    }
}

void WriteItems(Items items, Json& out, JsonMembers members) {
    out = Json::Array();
    for (std::size_t i = 0; i < items.count; ++i) {
        Json value;
        items.type.write(static_cast<char*>(items.first) + i * items.size, value, members);
        // Added whatever write returned, since leaving out an empty item would shift those after
        // it.
        out.Add(std::move(value));
    }
}

void RelinkItems(Items items) {
    for (std::size_t i = 0; i < items.count; ++i)
        items.type.relink(static_cast<char*>(items.first) + i * items.size);
}

void ReadMap(void* map, JsonView json, JsonReader& reader, const ValueType& item, Place place) {
    if (!json.IsObject()) reader.FailKind("an object", json);
    for (auto& [key, value] : json.Entries()) {
        JsonReader::Step step(reader, key);
        // Runs inside the step because turning the key into the map's type can fail. The entry is
        // made even for null and then keeps its default. Its address is used before the next key
        // is placed, so the container may move its items between keys.
        void* added = place(map, key, reader);
        if (!value.IsNull()) item.read(added, value, reader);
    }
}

void WriteMember(const void* item, const ValueType& type, std::string_view key, Json& map, JsonMembers members) {
    Json value;
    // With OmitEmpty an empty text is left out, while 0 and false stay, because the writers of
    // numbers report true.
    if (type.write(item, value, members) || members == JsonMembers::All) map.Set(key, std::move(value));
}

}

void ValueTraits<std::string>::Read(void* value, JsonView json, JsonReader& reader) {
    // Backs the view that ReadText may return for a number or bool, until the text has been
    // copied.
    std::string buffer;
    *static_cast<std::string*>(value) = Values::ReadText(json, reader, buffer);
}
bool ValueTraits<std::string>::Write(const void* value, Json& out, JsonMembers) {
    auto& text = *static_cast<const std::string*>(value);
    out = Json::Of(text);
    return !text.empty();
}

void ValueTraits<Json>::Read(void* value, JsonView json, JsonReader&) {
    *static_cast<Json*>(value) = Json(json);
}
bool ValueTraits<Json>::Write(const void* value, Json& out, JsonMembers) {
    out = *static_cast<const Json*>(value);
    return out.View().Exists() && !out.View().IsNull();
}

void ValueTraits<std::vector<bool>>::Read(void* value, JsonView json, JsonReader& reader) {
    // A vector<bool> packs its items into bits that have no address, so they are read into one
    // byte apiece and copied over. The bytes start at zero, which makes a null item false.
    std::vector<char> flags(Values::CountItems(json, reader));
    Values::ReadItems({flags.data(), flags.size(), 1, TypeOf<bool>}, json, reader);
    *static_cast<std::vector<bool>*>(value) = std::vector<bool>(flags.begin(), flags.end());
}
bool ValueTraits<std::vector<bool>>::Write(const void* value, Json& out, JsonMembers) {
    out = Json::Array();
    for (bool flag : *static_cast<const std::vector<bool>*>(value))
        out.Add(Json::Of(flag));
    return out.View().Count() > 0;
}

}
