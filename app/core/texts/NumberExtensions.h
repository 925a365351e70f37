// Coin amounts as players read them, the same in every language.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace App::NumberExtensions {

enum class FormattingOption { None, ForceDecimals, ForceWholeNumbers };

bool IsWholeNumber(double value);
// For a number that counts up to this one: it has decimals all the way, or never.
FormattingOption GetFormattingOption(double value);

// "1,234", or "1,234.50" where there is a fraction.
std::string FormatWithCommas(double value, FormattingOption option = FormattingOption::None);
std::string FormatWithCommas(int64_t value);
inline std::string FormatWithCommas(int value) {
    return FormatWithCommas(int64_t(value));
}

inline constexpr std::string_view DefaultSuffixes[] = {"", "K", "M", "B", "T", "Qa", "Qi", "Sex"};

// "1.23M": cut to two decimals, never rounded up. Below the minimum as FormatWithCommas.
std::string FormatWithThousandsSuffix(double value, double minimum = 1000,
                                      std::span<const std::string_view> suffixes = DefaultSuffixes);

}
