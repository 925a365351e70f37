/*
 * Turns numbers and hex texts into colours and mixes the channels of existing ones. The parsers
 * answer bad input with Color::Clear() instead of failing, and the setters for a Tinted read its
 * whole colour, change a part and write it back.
 */
#include "app/stock/Colors.h"

#include "app/core/texts/Utils_Strings.h"
#include "runtime/text/TextStyle.h"

namespace App::Utils_Colors {

namespace {

// The member pointer picks the channel, so red, green and blue share one read, change and write.
void SetChannel(Tinted& target, float Color::*channel, float value) {
    Color color = target.GetColor();
    color.*channel = value;
    target.SetColor(color);
}

}

Color getColorFromDecimal(int red, int green, int blue, int alpha) {
    // One check covers all four numbers: a single 256 or -1 makes the whole colour clear.
    const auto [least, most] = std::minmax({red, green, blue, alpha});
    if (least < 0 || most > 255) return Color::Clear();
    return {float(red) / 255, float(green) / 255, float(blue) / 255, float(alpha) / 255};
}

Color getColorFromHex(std::string_view text) {
    text = Utils_Strings::Trimmed(text);
    // An odd length means that the "#" comes on top of an even number of digits: "#FF8800" has 7
    // characters and leaves 6.
    if (text.size() % 2 == 1 && text.starts_with('#')) text.remove_prefix(1);
    if (text.size() == 9 && std::isxdigit(uint8_t(text.back()))) text.remove_suffix(1);
    if (text.size() != 6 && text.size() != 8) return Color::Clear();
    return ParseColor("#" + std::string(text)).value_or(Color::Clear());
}

Color Exposure(Color color, float level) {
    return AdjustFillLevel(color, level).WithAlpha(color.a);
}

Color AdjustFillLevel(Color color, float level) {
    // A negative level counts as 0; there is no upper limit here.
    level = std::max(level, 0.0f);
    return color * Color{level, level, level, level};
}

Color ChangeColorOn(Color oldColor, Color newColor, Channels channels) {
    return {(channels.red ? newColor : oldColor).r, (channels.green ? newColor : oldColor).g,
            (channels.blue ? newColor : oldColor).b, (channels.alpha ? newColor : oldColor).a};
}

void SetColorIgnoringAlpha(Tinted& target, Color color) {
    target.SetColor(color.WithAlpha(target.GetColor().a));
}

void SetRed(Tinted& target, float red) {
    SetChannel(target, &Color::r, red);
}

void SetGreen(Tinted& target, float green) {
    SetChannel(target, &Color::g, green);
}

void SetBlue(Tinted& target, float blue) {
    SetChannel(target, &Color::b, blue);
}

}
