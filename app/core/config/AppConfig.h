// Facts of this build.
#pragma once

#include <string_view>

namespace App::AppConfig {

inline constexpr std::string_view AppVersion = "1.0.0";
inline constexpr std::string_view PackageName = "lumaveil";
#ifdef __ANDROID__
inline constexpr std::string_view OperationSystem = "android";
#else
inline constexpr std::string_view OperationSystem = "desktop";
#endif
// Where an optional update leads. A build without a listing of its own takes the remote configuration's.
inline constexpr std::string_view StorePage = "";
#ifdef __OPTIMIZE__ // which the builds that players get are
inline constexpr bool IsDevMode = false;
#else
inline constexpr bool IsDevMode = true;
#endif
inline constexpr std::string_view BuildFolder = IsDevMode ? "Stage" : "Production";

}
