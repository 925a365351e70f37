/*
 * Writes amounts with thousands separators, or shortened with a suffix. The shortening falls back
 * on the separators for small or non-finite values and for an empty suffix list.
 */
#include "app/core/texts/NumberExtensions.h"

#include "runtime/data/Format.h"

#include <cmath>

namespace App::NumberExtensions {

using Runtime::FormatNumber;

bool IsWholeNumber(double value) {
    return value == std::floor(value);
}

FormattingOption GetFormattingOption(double value) {
    return IsWholeNumber(value) ? FormattingOption::ForceWholeNumbers : FormattingOption::ForceDecimals;
}

std::string FormatWithCommas(double value, FormattingOption option) {
    // Without a forced option the value itself decides: 5 gives no decimals, 5.5 gives two.
    const bool isWhole =
        option == FormattingOption::None ? IsWholeNumber(value) : option == FormattingOption::ForceWholeNumbers;
    return FormatNumber(value, isWhole ? "#,##0" : "#,##0.00");
}

std::string FormatWithCommas(int64_t value) {
    return FormatNumber(value, "N0");
}

std::string FormatWithThousandsSuffix(double value, double minimum, std::span<const std::string_view> suffixes) {
    if (value < minimum || suffixes.empty() || !std::isfinite(value)) return FormatWithCommas(value);
    const std::size_t characters = FormatNumber(std::trunc(value), "F0").size(); // with a minus sign
    // 1,234,567 has 7 digits, and (7 - 1) / 3 is 2, the index of "M". Amounts beyond the last
    // suffix keep that suffix and get a longer number.
    const std::size_t group = std::min((characters - 1) / 3, suffixes.size() - 1);
    if (group == 0) return FormatNumber(value);
    // In one division: 1,160,000 is 1.16M, although 1.16 times 100 is a little less than 116.
    const double hundredth = std::pow(1000.0, double(group)) / 100;
    return FormatNumber(std::floor(value / hundredth) / 100) + std::string(suffixes[group]);
}

}
