// Enumerations that data files and server messages write by name.
#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <type_traits>

namespace Runtime {

struct EnumEntry {
    std::string_view name;
    long long value;
};
// Reads an enumerator list as the compiler does ("A, B = 4, C").
std::span<const EnumEntry> ParseEnumList(std::string_view list);

// An enumeration's members with the texts that data files write for them (see WIRE_NAMES).
std::span<const EnumEntry> PairWireNames(std::span<const EnumEntry> members, std::span<const std::string_view> texts);

template <class E>
concept WireEnumeration = std::is_enum_v<E> && requires(E e) { WireEntries(e); };

template <class E>
concept NamedEnumeration = std::is_enum_v<E> && requires(E e) { EnumEntries(e); };

template <NamedEnumeration E>
std::string_view EnumName(E value) { // "" for a value without a name
    for (auto& entry : EnumEntries(E{}))
        if (entry.value == static_cast<long long>(value)) return entry.name;
    return {};
}
template <NamedEnumeration E>
std::optional<E> EnumFromName(std::string_view name) { // exact
    for (auto& entry : EnumEntries(E{}))
        if (entry.name == name) return static_cast<E>(entry.value);
    return std::nullopt;
}

}

// For data files that write their own texts, beside the enumeration and in its members' order. They are then read and
// written as these:
//
//     NAMED_ENUM(ClipType, SOUNDFX, MUSIC)
//     WIRE_NAMES(ClipType, "soundfx", "music")
#define WIRE_NAMES(Type, ...)                                                                                          \
    inline std::span<const ::Runtime::EnumEntry> WireEntries(Type) {                                                   \
        static constexpr std::string_view texts[] = {__VA_ARGS__};                                                     \
        static const auto entries = ::Runtime::PairWireNames(EnumEntries(Type{}), texts);                              \
        return entries;                                                                                                \
    }

// Defines `enum class Name : int { ... }` together with its names. NAMED_ENUM_IN for one inside a class.
#define NAMED_ENUM(Name, ...)                                                                                          \
    enum class Name : int { __VA_ARGS__ };                                                                             \
    inline std::span<const ::Runtime::EnumEntry> EnumEntries(Name) {                                                   \
        static const auto entries = ::Runtime::ParseEnumList(#__VA_ARGS__);                                            \
        return entries;                                                                                                \
    }
#define NAMED_ENUM_IN(Name, ...)                                                                                       \
    enum class Name : int { __VA_ARGS__ };                                                                             \
    friend std::span<const ::Runtime::EnumEntry> EnumEntries(Name) {                                                   \
        static const auto entries = ::Runtime::ParseEnumList(#__VA_ARGS__);                                            \
        return entries;                                                                                                \
    }
