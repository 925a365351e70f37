/*
 * Wraps values in the rich text tags that labels read. A value is formatted to text first and then
 * enclosed, so the results can be nested: the named bold helpers pass through Bold, which puts the
 * colour inside the bold tag. Text inside a value is not escaped, so tags in it stay tags.
 */
#include "app/core/texts/RichText.h"

#include <fmt/format.h>

#include <cmath>

namespace App::Utils_StringHexCodes {

namespace {

std::string Bold(const FormatValue& value, Runtime::Color color) {
    return Style(Color(value, color), FontStyle::Bold);
}

}

std::string ToHexCode(Runtime::Color color) {
    // Clamped first, since a part above 1 would give more than two digits and shift the ones after
    // it. Rounded, not cut: the yellow's 0.92156863 gives 235, "EB".
    auto byte = [](float part) { return int(std::lround(Clamp01(part) * 255)); };
    return fmt::format("{:02X}{:02X}{:02X}{:02X}", byte(color.r), byte(color.g), byte(color.b), byte(color.a));
}

std::string Color(const FormatValue& value, Runtime::Color color) {
    return fmt::format("<Color=#{}>{}</Color>", ToHexCode(color), value.Format());
}

std::string Style(const FormatValue& value, FontStyle style) {
    const std::string text = value.Format();
    switch (style) {
    case FontStyle::Bold:
        return "<b>" + text + "</b>";
    case FontStyle::Italic:
        return "<i>" + text + "</i>";
    case FontStyle::BoldAndItalic:
        return "<b><i>" + text + "</i></b>";
    // Leaves the switch for the <n> tag below, so normal text is tagged too.
    case FontStyle::Normal:
        break;
    }
    return "<n>" + text + "</n>";
}

std::string FontSize(const FormatValue& value, float size) {
    return fmt::format("<size={}>{}</size>", FormatNumber(size), value.Format());
}

std::string ToMonospace(std::string_view text, float spacing) {
    if (spacing == 0) return std::string(text);
    return fmt::format("<mspace={}>{}</mspace>", FormatNumber(spacing), text);
}

std::string CyanBold(const FormatValue& value) {
    return Bold(value, {0, 1, 1});
}
std::string GreenBold(const FormatValue& value) {
    return Bold(value, {0, 1, 0});
}
std::string YellowBold(const FormatValue& value) {
    return Bold(value, {1, 0.92156863f, 0.015686275f});
}
std::string RedBold(const FormatValue& value) {
    return Bold(value, {1, 0, 0});
}

}
