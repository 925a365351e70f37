// Models that are read from JSON: their keys are listed once, in a source file, in any namespace.
//
//     struct Section { int64_t Id = 0; std::string Theme; std::optional<double> Bonus; };
//     JSON_FIELDS(Section, Required("id", &Section::Id), Optional("theme", &Section::Theme),
//                 Optional("bonus", &Section::Bonus))
//     struct LobbyResponse : BaseResponse { std::vector<Section> Sections; };
//     JSON_FIELDS_DERIVED(LobbyResponse, BaseResponse, Optional("sections", &LobbyResponse::Sections))
//
//     auto lobby = FromJson<LobbyResponse>(Json::Parse(text));
//
// Where keys are the members' own names, JSON_KEYS lists them:
//
//     JSON_FIELDS(PayLineNode, JSON_KEYS(PayLineNode, reel_index, offset))
//
// An absent or null member keeps its default, unknown keys are ignored, and a missing required member or a value of the
// wrong kind rejects everything. Text that holds a number reads as one, and the other way round. Enumerations read by
// number or name (see WIRE_NAMES). std::optional records presence; null clears it. A member function `AfterRead()`, or
// `AfterRead(JsonView)` for what the table cannot say, is called once a record is read.
// Members can be numbers, text, enumerations, Json (as it stands), records, shared_ptr, optional, vector, and maps with
// keys of text, integers or enumerations (OrderedMap keeps the document's order).
#pragma once

#include "runtime/data/ValueType.h"

namespace Runtime {

template <class T>
T FromJson(JsonView json) { // throws JsonError with the member's path
    T value{};
    ReadJson(value, json);
    return value;
}

// Fills an object that exists: only members that the document has are changed.
template <class T>
void ReadJson(T& value, JsonView json) {
    JsonReader reader;
    if (!json.Exists() || json.IsNull()) reader.Fail("nothing there to read");
    ValueTraits<T>::Read(&value, json, reader);
}

template <class T>
Json ToJson(const T& value, JsonMembers members = JsonMembers::OmitEmpty) {
    Json json;
    ValueTraits<T>::Write(&value, json, members);
    return json;
}

// What Required and Optional are inside JSON_FIELDS.
template <class T, bool IsRequired>
struct FieldOf {
    template <class C, class M>
    RecordField operator()(const char* key, M C::*member) const {
        M T::*own = member; // also one that is inherited
        return {key, MemberOffset(own), &TypeOf<M>, IsRequired};
    }
};

template <class T, class Base>
std::ptrdiff_t BaseOffset() {
    alignas(T) static char place[sizeof(T)];
    auto* object = reinterpret_cast<T*>(place);
    return reinterpret_cast<char*>(static_cast<Base*>(object)) - place;
}

}

#define JSON_FIELDS_JOIN2(a, b) a##b
#define JSON_FIELDS_JOIN(a, b) JSON_FIELDS_JOIN2(a, b)
#define JSON_FIELDS_DEFINE(Type, BaseInfo, Offset, ...)                                                                \
    [[maybe_unused]] static const bool JSON_FIELDS_JOIN(jsonFields, __COUNTER__) = [] {                                \
        [[maybe_unused]] constexpr ::Runtime::FieldOf<Type, true> Required;                                            \
        [[maybe_unused]] constexpr ::Runtime::FieldOf<Type, false> Optional;                                           \
        ::Runtime::RecordOf<Type>.Define(#Type, {__VA_ARGS__}, BaseInfo, Offset);                                      \
        return true;                                                                                                   \
    }();
#define JSON_FIELDS(Type, ...) JSON_FIELDS_DEFINE(Type, nullptr, 0, __VA_ARGS__)
#define JSON_FIELDS_DERIVED(Type, Base, ...)                                                                           \
    JSON_FIELDS_DEFINE(Type, &::Runtime::RecordOf<Base>, (::Runtime::BaseOffset<Type, Base>()), __VA_ARGS__)

#define JSON_KEYS(Type, ...) JSON_KEYS_SCAN(JSON_KEYS_NEXT(Type, __VA_ARGS__))
#define JSON_KEYS_NEXT(Type, member, ...)                                                                              \
    Optional(#member, &Type::member) __VA_OPT__(, JSON_KEYS_AGAIN JSON_KEYS_CALL(Type, __VA_ARGS__))
#define JSON_KEYS_AGAIN() JSON_KEYS_NEXT
#define JSON_KEYS_CALL ()
#define JSON_KEYS_SCAN(...) JSON_KEYS_SCAN3(JSON_KEYS_SCAN3(JSON_KEYS_SCAN3(JSON_KEYS_SCAN3(__VA_ARGS__))))
#define JSON_KEYS_SCAN3(...) JSON_KEYS_SCAN2(JSON_KEYS_SCAN2(JSON_KEYS_SCAN2(JSON_KEYS_SCAN2(__VA_ARGS__))))
#define JSON_KEYS_SCAN2(...) JSON_KEYS_SCAN1(JSON_KEYS_SCAN1(JSON_KEYS_SCAN1(JSON_KEYS_SCAN1(__VA_ARGS__))))
#define JSON_KEYS_SCAN1(...) __VA_ARGS__
