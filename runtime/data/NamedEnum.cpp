/*
 * Turns the text of an enumerator list into pairs of name and value. ParseEnumList walks the list
 * and has Evaluate work out explicit values from the entries before, while PairWireNames puts
 * other texts beside the same values. Both pass their result through Keep, whose arrays are never
 * freed, so the spans stay valid. The names are only views of the caller's text, which has to live
 * as long; the macros pass string literals.
 */
#include "runtime/data/NamedEnum.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <string>
#include <vector>

namespace Runtime {

namespace {

std::string_view Trim(std::string_view text) {
    auto isSpace = [](char c) { return c == ' ' || c == '\n' || c == '\t' || c == '\r'; };
    while (!text.empty() && isSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && isSpace(text.back()))
        text.remove_suffix(1);
    return text;
}

// A number, an earlier enumerator, a shift of these, or several of these joined by '|'.
long long Evaluate(std::string_view text, const std::vector<EnumEntry>& earlier) {
    text = Trim(text);
    // The operator that binds loosest is split first, and from the right, so that equal ones group
    // from the left: "1 | 1 << 2" gives 1 | 4 = 5, and "1 << 2 << 3" gives 32.
    if (auto bar = text.rfind('|'); bar != text.npos)
        return Evaluate(text.substr(0, bar), earlier) | Evaluate(text.substr(bar + 1), earlier);
    if (auto shift = text.rfind("<<"); shift != text.npos)
        return Evaluate(text.substr(0, shift), earlier) << Evaluate(text.substr(shift + 2), earlier);
    for (auto& entry : earlier)
        if (entry.name == text) return entry.value;

    std::string_view digits = text;
    // std::from_chars knows no "0x", so sign and prefix come off first: "-0x10" gives -16.
    bool negative = digits.starts_with('-');
    if (negative) digits = Trim(digits.substr(1));
    bool hex = digits.starts_with("0x") || digits.starts_with("0X");
    if (hex) digits.remove_prefix(2);
    long long value = 0;
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, hex ? 16 : 10);
    // Anything left over is an error, so "1u" throws.
    if (error != std::errc() || end != digits.data() + digits.size())
        throw std::logic_error("cannot read the enumerator's value \"" + std::string(text) + "\"");
    return negative ? -value : value;
}

// As long as the program runs.
std::span<const EnumEntry> Keep(const std::vector<EnumEntry>& entries) {
    auto* kept = new EnumEntry[entries.size()];
    std::copy(entries.begin(), entries.end(), kept);
    return {kept, entries.size()};
}

}

std::span<const EnumEntry> ParseEnumList(std::string_view list) {
    std::vector<EnumEntry> entries;
    // What an enumerator without its own value gets: "A, B = 4, C" gives 0, 4 and 5.
    long long next = 0;
    // A comma at the end leaves only blanks and adds no entry.
    while (!Trim(list).empty()) {
        auto comma = list.find(',');
        std::string_view item = list.substr(0, comma);
        list = comma == list.npos ? std::string_view() : list.substr(comma + 1);
        if (auto equals = item.find('='); equals != item.npos) {
            next = Evaluate(item.substr(equals + 1), entries);
            item = item.substr(0, equals);
        }
        entries.push_back({Trim(item), next++});
    }
    return Keep(entries);
}

std::span<const EnumEntry> PairWireNames(std::span<const EnumEntry> members, std::span<const std::string_view> texts) {
    // Members and texts are matched by position alone; a wrong order with the right count goes
    // unnoticed.
    if (members.size() != texts.size())
        throw std::logic_error("an enumeration with " + std::string(members.back().name) + " has " +
                               std::to_string(members.size()) + " members and " + std::to_string(texts.size()) +
                               " texts");
    std::vector<EnumEntry> entries;
    for (std::size_t i = 0; i < texts.size(); ++i)
        entries.push_back({texts[i], members[i].value});
    return Keep(entries);
}

}
