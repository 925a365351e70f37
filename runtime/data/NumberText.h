// Numbers as exact text and back, the same on every device whatever its language.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Runtime {

// The shortest digits that read as the same number, without an exponent for usual sizes: "4.99", "5.0", "120000.0".
void AppendNumber(std::string& out, double number);
double FloatToDouble(float number); // 0.1f becomes 0.1

std::optional<int64_t> WholeNumber(double number); // none for fractions and beyond the range
// The whole text must be the number.
std::optional<int64_t> TextToInteger(std::string_view text); // whole decimals too: "5.0"
std::optional<double> TextToNumber(std::string_view text);

}
