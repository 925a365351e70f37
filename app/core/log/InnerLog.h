// What services tell developers, under their own name and colour. Written only while the log has debug lines.
//
//     InnerLog(*this, "Client is ready --- {}", ClientId());
#pragma once

#include "app/Runtime.h"
#include "runtime/core/ClassInfo.h"
#include "runtime/core/Log.h"
#include "runtime/core/Math.h"

namespace App {

void InfoColor(std::string_view text, std::string_view sender, Color color);

// A sender can have a colour: `static constexpr Color LogColor = Color::White();`
template <class T, class... A>
void InnerLog(const T& sender, fmt::format_string<A...> text, A&&... arguments) {
    if (!Log::Writes(Log::Level::Debug)) return;
    Color color{0, 1, 1};
    if constexpr (requires { T::LogColor; }) color = T::LogColor;
    InfoColor(fmt::format(text, std::forward<A>(arguments)...), ClassInfo::NameOf(typeid(sender)), color);
}

}
