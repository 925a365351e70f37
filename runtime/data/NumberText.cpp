/*
 * Converts numbers and text with std::to_chars and std::from_chars, which take no notice of the
 * locale. The readers accept a text only as a whole and otherwise return nothing.
 */
#include "runtime/data/NumberText.h"

#include <charconv>
#include <cmath>

namespace Runtime {

void AppendNumber(std::string& out, double number) {
    char digits[64];
    double size = std::abs(number);
    bool usual = number == 0 || (size >= 1e-7 && size < 1e21);
    auto format = usual ? std::chars_format::fixed : std::chars_format::scientific;
    auto end = std::to_chars(digits, std::end(digits), number, format).ptr;
    std::string_view text(digits, std::size_t(end - digits));
    out += text;
    // Marks whole values as decimals: 5 becomes "5.0". Scientific text such as "1e+21" stays as it
    // is.
    if (usual && text.find('.') == text.npos) out += ".0";
}

double FloatToDouble(float number) {
    if (!std::isfinite(number)) return double(number);
    char digits[64];
    // The shortest text of the float is read again as a double; a plain cast of 0.1f would give
    // 0.10000000149011612.
    auto end = std::to_chars(digits, std::end(digits), number).ptr;
    double exact = double(number);
    std::from_chars(digits, end, exact);
    return exact;
}

std::optional<int64_t> WholeNumber(double number) {
    constexpr double limit = 9223372036854775808.0; // 2^63
    // Written as a negation so that NaN fails too. The range is checked before the cast, which is
    // undefined beyond it.
    if (!(number >= -limit && number < limit) || number != std::trunc(number)) return std::nullopt;
    return int64_t(number);
}

std::optional<int64_t> TextToInteger(std::string_view text) {
    int64_t number = 0;
    // Integers are read directly because a double would round 9007199254740993 to
    // 9007199254740992.
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error == std::errc() && end == text.data() + text.size()) return number;
    auto decimal = TextToNumber(text);
    return decimal ? WholeNumber(*decimal) : std::nullopt;
}

std::optional<double> TextToNumber(std::string_view text) {
    double number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (text.empty() || error != std::errc() || end != text.data() + text.size() || !std::isfinite(number))
        return std::nullopt;
    return number;
}

}
