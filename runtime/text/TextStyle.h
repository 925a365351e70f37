// How text looks: font, size, colours, outline, shadow. Named ones come from content (the kit's styles.json).
#pragma once

#include "runtime/core/Math.h"
#include "runtime/data/Json.h"

#include <optional>
#include <string>
#include <string_view>

namespace Runtime {

// Widths and offsets are pixels at the style's own size and grow with the text: a style looks the same at every size.
struct TextStyle {
    struct Gradient {
        Color top, bottom; // from the capitals' height to the baseline
    };
    struct Outline {
        Color color = Color::Black();
        float width = 0; // outside the letters
        friend bool operator==(const Outline&, const Outline&) = default;
    };
    // A lighter or darker edge inside the letters, as if they were cast.
    struct Rim {
        Gradient colors;
        float width = 0;
    };
    struct Shadow {
        Color color = Color::Clear();
        Vec2 offset;    // right and down
        float blur = 0; // 0: a sharp copy; with no offset it is a glow
    };

    std::string font = "text";
    float size = 36;
    Color color;
    std::optional<Gradient> gradient; // in place of the colour
    Outline outline;
    Rim rim;
    Shadow shadow;

    // An unknown name is logged once and gives the plain style.
    static const TextStyle& Named(std::string_view name);
    // Adds or replaces named styles: { "title": { "font": "display", "size": 72, "color": "#fff6d8", ... }, ... }
    static void Load(JsonView styles);
};

// "#rgb", "#rrggbb", "#rrggbbaa", or a common colour's name; any letter case.
std::optional<Color> ParseColor(std::string_view text);

}
