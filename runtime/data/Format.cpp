/*
 * Turns numbers, texts and time spans into what players read, by formats that are interpreted at
 * run time. FillText looks for places in braces and hands each to FillPlace, which picks the
 * value, has FormatValue::Format write it and pads it to the width. Format sends spans to
 * FormatTimeSpan and numbers to FormatStandard, or to FormatPattern when the format is no standard
 * one. Both number paths cut the value with DigitsOf first, then add signs, groups and the
 * culture's decimal mark. A format that makes no sense does not throw: it is taken as literal text
 * or left as written.
 */
#include "runtime/data/Format.h"

#include "runtime/data/NumberText.h"

#include <fmt/format.h>

#include <langinfo.h>
#include <locale.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

namespace Runtime {

namespace {

constexpr int MostDigits = 30; // a format from a server must not ask for a gigabyte

// A number cut into what formats arrange.
struct Digits {
    bool negative = false;
    std::string whole, fraction;
};

// The value must hold an integer or a double, since std::get throws for the others. Integers do
// not pass through double, so large ones keep all their digits: 1234 with two decimals becomes
// "1234" and "00".
Digits DigitsOf(const std::variant<std::string, int64_t, double, TimeSpan>& value, int decimals) {
    std::string text =
        std::holds_alternative<int64_t>(value)
            ? std::to_string(std::get<int64_t>(value)) + (decimals ? "." + std::string(decimals, '0') : "")
            : fmt::format("{:.{}f}", std::get<double>(value), decimals);
    Digits digits;
    // A number that rounds to zero loses its sign: -0.001 with two decimals is "-0.00" here and is
    // shown as "0.00".
    digits.negative = text.starts_with('-') && text.find_first_of("123456789") != text.npos;
    if (text.starts_with('-')) text.erase(0, 1);
    auto point = text.find('.');
    digits.whole = text.substr(0, point);
    if (point != text.npos) digits.fraction = text.substr(point + 1);
    return digits;
}

std::string Grouped(const std::string& whole, const std::string& separator) {
    std::string text;
    for (std::size_t i = 0; i < whole.size(); ++i) {
        // A separator goes where the digits still to come are a multiple of three: in "1234567"
        // before the 2 and the 5. The test of i keeps one from standing in front of "123".
        if (i && (whole.size() - i) % 3 == 0) text += separator;
        text += whole[i];
    }
    return text;
}

std::string Shortest(double number, const Culture& culture) {
    std::string text;
    AppendNumber(text, number);
    // A whole number shows no decimals: "5.0" becomes "5".
    if (text.ends_with(".0")) text.resize(text.size() - 2);
    if (auto point = text.find('.'); point != text.npos) text.replace(point, 1, culture.decimal);
    return text;
}

// "#,##0.00", "$#,##0", "00": one run of placeholders with other text before and after.
std::string FormatPattern(double scale, const std::variant<std::string, int64_t, double, TimeSpan>& value,
                          std::string_view pattern, const Culture& culture) {
    // One pass over the pattern collects the text on both sides and counts the placeholders; the
    // number is built afterwards, when all counts are known.
    std::string before, after;
    int wholeZeros = 0, decimals = 0, decimalZeros = 0;
    bool inNumber = false, inDecimals = false, groups = false;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        char c = pattern[i];
        std::string& text = inNumber ? after : before;
        if (c == '0' || c == '#') {
            inNumber = true;
            if (inDecimals) {
                if (decimals < MostDigits) ++decimals;
                // The place of the last '0' tells how many decimals must stay. "0.0#" has two
                // decimals and one that stays, so 1.5 gives "1.5" and 1.25 gives "1.25".
                if (c == '0') decimalZeros = decimals;
            } else if (c == '0' || wholeZeros) {
                // From the first '0' on, each placeholder asks for a digit: "#,##0" asks for one,
                // "0##" for three.
                wholeZeros = std::min(wholeZeros + 1, MostDigits);
            }
        } else if (c == '.' && !inDecimals) {
            inNumber = inDecimals = true;
        } else if (c == ',') {
            groups |= inNumber; // one in front of the number means nothing
        } else if (c == '\\' && i + 1 < pattern.size()) {
            // The next character stands for itself, even a placeholder. A backslash at the very
            // end is written as it is.
            text += pattern[++i];
        } else if (c == '\'' || c == '"') {
            // Without a closing quote the text runs to the end of the pattern.
            auto end = std::min(pattern.find(c, i + 1), pattern.size());
            text += pattern.substr(i + 1, end - i - 1);
            i = end;
        } else {
            // The sign is written and also scales, so "0%" shows 0.25 as "25%".
            if (c == '%') scale *= 100;
            text += c;
        }
    }
    // A pattern without placeholders shows its text alone, whatever the value.
    if (!inNumber) return before;

    auto* number = std::get_if<double>(&value);
    auto scaled = value;
    // Integers turn into doubles here only if a percent sign asks for it; otherwise they stay
    // exact.
    if (scale != 1) scaled = (number ? *number : double(std::get<int64_t>(value))) * scale;
    Digits digits = DigitsOf(scaled, decimals);
    while (int(digits.fraction.size()) > decimalZeros && digits.fraction.ends_with('0'))
        digits.fraction.pop_back();
    // A lone zero counts as no digits, so "#.##" shows 0.5 as ".5" and "#" shows nothing for 0.
    // The fill below brings the zero back where the pattern has a '0'.
    if (digits.whole == "0") digits.whole.clear();
    if (int(digits.whole.size()) < wholeZeros)
        digits.whole.insert(0, std::size_t(wholeZeros) - digits.whole.size(), '0');

    // The sign stands before the leading text: "$#,##0" shows -5 as "-$5".
    std::string text = (digits.negative ? "-" : "") + before;
    text += groups ? Grouped(digits.whole, culture.group) : digits.whole;
    if (!digits.fraction.empty()) text += culture.decimal + digits.fraction;
    return text + after;
}

// A letter and perhaps a number of digits: "N0", "D2", "F1".
std::optional<std::string> FormatStandard(const std::variant<std::string, int64_t, double, TimeSpan>& value,
                                          std::string_view format, const Culture& culture) {
    char kind = char(std::toupper(static_cast<unsigned char>(format[0])));
    // -1 stands for no number given, which N, F and P read as two decimals, D and X as no least
    // width.
    int wanted = -1;
    if (format.size() > 1) {
        auto [end, error] = std::from_chars(format.data() + 1, format.data() + format.size(), wanted);
        // All that follows the letter must be one number that is not negative; "D2x" is no
        // standard format, and the caller tries it as a pattern.
        if (error != std::errc() || end != format.data() + format.size() || wanted < 0) return std::nullopt;
    }
    int digitCount = std::min(wanted < 0 ? 2 : wanted, MostDigits);
    auto* whole = std::get_if<int64_t>(&value);
    auto join = [&](const Digits& digits, bool groups) {
        std::string text = digits.negative ? "-" : "";
        text += groups ? Grouped(digits.whole, culture.group) : digits.whole;
        return digits.fraction.empty() ? text : text + culture.decimal + digits.fraction;
    };
    switch (kind) {
    case 'N':
        return join(DigitsOf(value, digitCount), true);
    case 'F':
        return join(DigitsOf(value, digitCount), false);
    case 'P': {
        double number = whole ? double(*whole) : std::get<double>(value);
        // Two decimals if none are asked for: 0.256 gives "25.60 %".
        return join(DigitsOf(number * 100, digitCount), true) + " %";
    }
    case 'D': {
        Digits digits = DigitsOf(value, 0);
        // The digits are a least width that does not count the sign: "D5" shows -42 as "-00042". A
        // double is rounded to a whole number first.
        int missing = std::min(std::max(wanted, 0), MostDigits) - int(digits.whole.size());
        if (missing > 0) digits.whole.insert(0, std::size_t(missing), '0');
        return join(digits, false);
    }
    case 'X': {
        // Negative numbers show their 64-bit two's complement, so -1 becomes sixteen f's. A double
        // for which WholeNumber has no answer shows as 0. The case of the letter decides that of
        // the digits.
        auto bits = uint64_t(whole ? *whole : WholeNumber(std::get<double>(value)).value_or(0));
        int width = std::min(std::max(wanted, 0), MostDigits);
        return format[0] == 'X' ? fmt::format("{:0{}X}", bits, width) : fmt::format("{:0{}x}", bits, width);
    }
    case 'G':
        return whole ? std::to_string(*whole) : Shortest(std::get<double>(value), culture);
    default:
        return std::nullopt;
    }
}

std::string FormatTimeSpan(TimeSpan span, std::string_view format) {
    constexpr int64_t msADay = 86'400'000;
    // Cut to whole milliseconds, not rounded, so a countdown does not show a second before it is
    // full.
    int64_t ms = WholeNumber(std::trunc(span.count() * 1000)).value_or(0);
    bool negative = ms < 0;
    ms = std::abs(ms);
    // The sign and the days are added here, and the rest comes from a second call with a pattern.
    // 93784 s is 1 day, 2 h, 3 min and 4 s: "1.02:03:04". Patterns of the caller's get no sign.
    if (format.empty() || format == "c")
        return (negative ? "-" : "") + (ms >= msADay ? std::to_string(ms / msADay) + "." : std::string()) +
               FormatTimeSpan(std::chrono::milliseconds(ms), "hh\\:mm\\:ss");

    std::string text;
    for (std::size_t i = 0; i < format.size(); ++i) {
        char c = format[i];
        // How often the letter is repeated, which is the least number of digits: 5 hours are "5"
        // for "h" and "05" for "hh".
        std::size_t run = std::min(format.find_first_not_of(c, i), format.size()) - i;
        auto part = [&](int64_t number) {
            text += fmt::format("{:0{}}", number, std::min<std::size_t>(run, 8));
            i += run - 1;
        };
        switch (c) {
        case 'd':
            // Days are not wrapped, while the smaller units show what is left over from the next
            // larger one.
            part(ms / msADay);
            break;
        case 'h':
            part(ms / 3'600'000 % 24);
            break;
        case 'm':
            part(ms / 60'000 % 60);
            break;
        case 's':
            part(ms / 1000 % 60);
            break;
        case 'f':
            // Takes the leading digits of the three: 45 ms is "045", so "ff" gives "04". More than
            // three letters still give three digits.
            text += fmt::format("{:03}", ms % 1000).substr(0, run);
            i += run - 1;
            break;
        // Dropped, so "%h" is the same as "h".
        case '%':
            break;
        case '\\':
            if (++i < format.size()) text += format[i];
            break;
        case '\'': {
            auto end = std::min(format.find('\'', i + 1), format.size());
            text += format.substr(i + 1, end - i - 1);
            i = end;
            break;
        }
        default:
            text += c;
        }
    }
    return text;
}

// What stands between two braces: "0", "1:N0", "0,-8:0.##".
std::optional<std::string> FillPlace(std::string_view place, std::span<const FormatValue> values,
                                     const Culture& culture) {
    constexpr int mostWidth = 1000;
    const char* end = place.data() + place.size();
    std::size_t index = 0;
    auto read = std::from_chars(place.data(), end, index);
    // An index that is missing, negative or beyond the values makes this no place at all, and
    // FillText leaves the text alone.
    if (read.ec != std::errc() || index >= values.size()) return std::nullopt;
    int width = 0;
    if (read.ptr != end && *read.ptr == ',') {
        // Steps over the comma and the blanks after it, which from_chars would not accept: "{0,
        // 8}" equals "{0,8}".
        while (++read.ptr != end && *read.ptr == ' ')
            ;
        read = std::from_chars(read.ptr, end, width);
        if (read.ec != std::errc() || std::abs(width) > mostWidth) return std::nullopt;
    }
    if (read.ptr != end && *read.ptr != ':') return std::nullopt;
    std::string_view format = read.ptr == end ? std::string_view() : std::string_view(read.ptr + 1, end);

    std::string text = values[index].Format(format, culture);
    // Counts characters of UTF-8 by leaving out their continuation bytes, so "é" takes one column,
    // not two.
    auto letters = std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; });
    // Never below zero: a text wider than the place is not cut. With width 8, "ab" gets six
    // blanks.
    std::string blanks(std::size_t(std::max<std::ptrdiff_t>(std::abs(width) - letters, 0)), ' ');
    return width > 0 ? blanks + text : text + blanks;
}

}

const Culture& Culture::Invariant() {
    static const Culture culture;
    return culture;
}

const Culture& Culture::Device() {
    static const Culture culture = [] {
        Culture device;
        locale_t locale = newlocale(LC_NUMERIC_MASK, "", nullptr);
        if (!locale) return device;
        // Copied into strings, since the pointers belong to the locale that is freed next.
        std::string group = nl_langinfo_l(THOUSEP, locale), decimal = nl_langinfo_l(RADIXCHAR, locale);
        freelocale(locale);
        // The plain locale of a machine without a language groups nothing: players still want to read large numbers.
        if (!group.empty() && !decimal.empty()) device = {group, decimal};
        return device;
    }();
    return culture;
}

// Plain widening would make 0.1f show as 0.10000000149.
FormatValue::FormatValue(float number) : _value(FloatToDouble(number)) {}

std::string FormatValue::Format(std::string_view format, const Culture& culture) const {
    if (auto* text = std::get_if<std::string>(&_value)) return *text;
    if (auto* span = std::get_if<TimeSpan>(&_value)) return FormatTimeSpan(*span, format);
    // Has to come before the digits are cut, which expect a number with a whole part.
    if (auto* number = std::get_if<double>(&_value); number && !std::isfinite(*number))
        return std::isnan(*number) ? "NaN" : *number < 0 ? "-∞" : "∞";
    // Also makes sure that there is a first character to look at below.
    if (format.empty()) format = "G";
    // A letter may also begin a pattern: "x 0" is no standard format, so 5 becomes "x 5".
    if (std::isalpha(static_cast<unsigned char>(format[0])))
        if (auto text = FormatStandard(_value, format, culture)) return *text;
    return FormatPattern(1, _value, format, culture);
}

std::string FillText(std::string_view text, std::span<const FormatValue> values, const Culture& culture) {
    std::string filled;
    for (std::size_t i = 0; i < text.size(); ++i) {
        char c = text[i];
        // Looked at before places, so "{{0}}" gives "{0}" and no value.
        if ((c == '{' || c == '}') && i + 1 < text.size() && text[i + 1] == c) {
            filled += c;
            ++i;
            continue;
        }
        auto end = c == '{' ? text.find('}', i) : text.npos;
        auto place = end == text.npos ? std::nullopt : FillPlace(text.substr(i + 1, end - i - 1), values, culture);
        if (place) {
            // What was filled in is not searched again; braces inside a value stay as they are.
            filled += *place;
            i = end;
        } else {
            // Just the brace is copied and the scan goes on behind it, so "{9}" without such a
            // value comes out unchanged.
            filled += c;
        }
    }
    return filled;
}

}
