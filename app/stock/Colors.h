// Colours from texts and numbers, and changes of some of a colour's channels. Alpha alone: Color::WithAlpha and
// Drawable::SetAlpha.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Tween.h"

#include <string_view>

namespace App::Utils_Colors {

// Both give a clear black for what is no colour.
Color getColorFromDecimal(int red, int green, int blue, int alpha = 255);
Color getColorFromHex(std::string_view text); // six or eight digits, with or without "#"

Color Exposure(Color color, float level);        // brighter or darker
Color AdjustFillLevel(Color color, float level); // its alpha too

struct Channels {
    bool red = false, green = false, blue = false, alpha = false;
};
// The new colour in these channels, the old one in the others: `ChangeColorOn(old, Color::Black(), {.red = true})`.
Color ChangeColorOn(Color oldColor, Color newColor, Channels channels);

// Of a sprite, an image or a text.
void SetColorIgnoringAlpha(Tinted& target, Color color);
void SetRed(Tinted& target, float red);
void SetGreen(Tinted& target, float green);
void SetBlue(Tinted& target, float blue);

}
