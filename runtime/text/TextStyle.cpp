/*
 * Keeps named text styles in one map and fills it from JSON. The first lookup that misses while
 * the styles asset exists loads that asset and looks again. Loading turns each JSON entry into a
 * style, where absent fields fall back to defaults, and all colours pass through the one parser
 * for hex and named colours.
 */
#include "runtime/text/TextStyle.h"

#include "runtime/assets/Assets.h"
#include "runtime/core/Log.h"

#include <algorithm>
#include <map>

namespace Runtime {
namespace {

constexpr std::string_view StylesKey = "styles"; // in the kit

constexpr std::pair<std::string_view, uint32_t> ColorNames[] = {
    {"white", 0xffffff},  {"black", 0x000000},  {"red", 0xff0000},    {"green", 0x00ff00}, {"blue", 0x0000ff},
    {"yellow", 0xffff00}, {"orange", 0xff8000}, {"purple", 0xa020f0}, {"grey", 0x808080},  {"gray", 0x808080},
};

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

std::map<std::string, TextStyle, std::less<>>& Styles() {
    static std::map<std::string, TextStyle, std::less<>> styles;
    return styles;
}

// An absent value falls back silently and an unreadable one is logged first, so a typo costs only
// that colour.
Color ReadColor(JsonView value, Color fallback, std::string_view style) {
    if (!value.Exists()) return fallback;
    if (auto color = ParseColor(value.Text())) return *color;
    Log::Error("Text style '{}': '{}' is no colour", style, value.Text());
    return fallback;
}

TextStyle ReadStyle(std::string_view name, JsonView json) {
    TextStyle style;
    style.font = json["font"].Text(style.font);
    style.size = std::max(1.0f, float(json["size"].Number(style.size)));
    style.color = ReadColor(json["color"], style.color, name);
    // Falls back to style.color, so the colour must be read before any gradient: a stop that is
    // left out takes the text's colour.
    auto readGradient = [&](JsonView colors) -> TextStyle::Gradient {
        return {ReadColor(colors[0], style.color, name), ReadColor(colors[1], style.color, name)};
    };
    if (json["gradient"].Exists()) style.gradient = readGradient(json["gradient"]);
    if (auto rim = json["rim"]; rim.Exists()) style.rim = {readGradient(rim["gradient"]), float(rim["width"].Number())};
    if (auto outline = json["outline"]; outline.Exists())
        style.outline = {ReadColor(outline["color"], Color::Black(), name), float(outline["width"].Number())};
    if (auto shadow = json["shadow"]; shadow.Exists())
        style.shadow = {ReadColor(shadow["color"], {0, 0, 0, 0.5f}, name),
                        {float(shadow["offset"][0].Number()), float(shadow["offset"][1].Number())},
                        float(shadow["blur"].Number())};
    return style;
}

}

std::optional<Color> ParseColor(std::string_view text) {
    if (!text.starts_with('#')) {
        // Setting bit 32 turns an ASCII capital into its small letter, so "Red" matches "red".
        for (auto& [name, rgb] : ColorNames)
            if (std::ranges::equal(text, name, [](char a, char b) { return (a | 32) == b; }))
                return Color{float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
        return std::nullopt;
    }
    text.remove_prefix(1);
    bool isShort = text.size() == 3 || text.size() == 4;
    if (!isShort && text.size() != 6 && text.size() != 8) return std::nullopt;
    // Alpha stays 1 unless the text has a fourth part.
    float parts[4] = {1, 1, 1, 1};
    std::size_t digits = isShort ? 1 : 2;
    for (std::size_t i = 0; i < text.size() / digits; ++i) {
        // With one digit per part both indexes are equal, which doubles the digit: "#f80" gives
        // ff, 88 and 00, thus 255, 136 and 0.
        int high = HexDigit(text[i * digits]), low = HexDigit(text[i * digits + digits - 1]);
        if (high < 0 || low < 0) return std::nullopt;
        parts[i] = float(high * 16 + low) / 255;
    }
    return Color{parts[0], parts[1], parts[2], parts[3]};
}

// References handed out stay valid because map nodes don't move; loading a name again assigns into
// the same node.
const TextStyle& TextStyle::Named(std::string_view name) {
    static const TextStyle plain;
    if (name.empty()) return plain;
    auto& styles = Styles();
    if (auto found = styles.find(name); found != styles.end()) return found->second;
    static bool isLoaded = false;
    if (!isLoaded && Assets::Exists(StylesKey)) {
        // Set before the retry, so the recursion ends after one step even if loading fails or
        // lacks the name.
        isLoaded = true;
        if (auto json = Assets::LoadNow<Json>(StylesKey)) Load(*json);
        return Named(name);
    }
    Log::Error("There is no text style '{}'", name);
    // Storing the plain style under the unknown name lets the next lookup find it, so the error
    // isn't repeated.
    return styles.emplace(name, plain).first->second;
}

void TextStyle::Load(JsonView styles) {
    for (std::size_t i = 0; i < styles.Count(); ++i) {
        auto name = styles.KeyAt(i);
        Styles().insert_or_assign(std::string(name), ReadStyle(name, styles[name]));
    }
}

}
