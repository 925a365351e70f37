// Facts of this build.
#pragma once

#include <string_view>

namespace App::AppConfig {

inline constexpr std::string_view AppVersion = "1.0.0";
inline constexpr std::string_view StorePage = "https://store.example/lumaveil"; // of an optional update
#ifdef __OPTIMIZE__                                                             // which the builds that players get are
inline constexpr bool IsDevMode = false;
#else
inline constexpr bool IsDevMode = true;
#endif
inline constexpr std::string_view BuildFolder = IsDevMode ? "Stage" : "Production";

}
