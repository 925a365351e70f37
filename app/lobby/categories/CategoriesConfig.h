// How the lobby's tabs look: Configs/CategoriesConfig.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Config.h"

namespace App {

struct CategoryData {
    std::string Name;
    std::string TooltipText;
    Asset<Sprite> Normal, Selected;
    bool Disabled = false; // dimmed; it can still be chosen
};

struct CategoriesConfig {
    const CategoryData* GetData(std::string_view id) const; // by name or tooltip, in any letter case; or none

    bool Enabled = true;          // off: no tabs, and only the first category that has tiles
    bool UseLocalTextures = true; // off: the icons that the server names
    std::vector<CategoryData> Categories;
};

}

template <>
struct Runtime::AssetType<App::CategoriesConfig> : Runtime::ConfigAsset<App::CategoriesConfig> {};
