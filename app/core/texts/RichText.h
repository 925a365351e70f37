// Tags for labels and log lines.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Math.h"
#include "runtime/data/Format.h"

namespace App::Utils_StringHexCodes {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

std::string ToHexCode(Runtime::Color color); // "00FFFFFF": red, green, blue, alpha

std::string Color(const FormatValue& value, Runtime::Color color);
std::string Style(const FormatValue& value, FontStyle style);
std::string FontSize(const FormatValue& value, float size);
std::string ToMonospace(std::string_view text, float spacing); // 0 leaves it as it is

std::string CyanBold(const FormatValue& value);
std::string GreenBold(const FormatValue& value);
std::string YellowBold(const FormatValue& value);
std::string RedBold(const FormatValue& value);

}
