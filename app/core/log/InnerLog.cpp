/*
 * Writes a debug line with its sender in colour; a clear colour turns green and an empty sender
 * becomes "Log".
 */
#include "app/core/log/InnerLog.h"

#include "app/core/texts/RichText.h"

namespace App {

void InfoColor(std::string_view text, std::string_view sender, Color color) {
    constexpr Color Green{0, 1, 0};
    if (!Log::Writes(Log::Level::Debug)) return;
    if (color == Color::Clear()) color = Green;
    // Six digits hold red, green and blue, without alpha.
    Log::Write(Log::Level::Debug,
               fmt::format("<color=#{}>{}</color>: {}", Utils_StringHexCodes::ToHexCode(color).substr(0, 6),
                           sender.empty() ? "Log" : sender, text));
}

}
