// Text files of the static asset host.
//
//     ReadFromFileHelper::Download(*this, _hosts->ConfigFile(ReadFromFileHelper::HelpFile), [this](auto& text) { ...
//     });
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Owner.h"

#include <functional>
#include <string>
#include <string_view>

namespace App::ReadFromFileHelper {

inline constexpr std::string_view GlobalConfig = "global_config.txt";
inline constexpr std::string_view HelpFile = "Help.txt";
inline constexpr std::string_view BenefitsFAQFile = "Vip_Fqa.txt";
inline constexpr std::string_view BenefitsTableFile = "Tier_Benefits.txt";
inline constexpr std::string_view AppCacheConfigFile = "AppCacheConfig.txt";

// Gives an empty text when the file cannot be had; also, once more, when the callback throws on what came.
void Download(Owner& owner, const std::string& address, std::function<void(const std::string&)> onText);

}
