// The themes in which the client can dress a run of columns: Configs/LobbySectionsConfig.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Config.h"

namespace App {

struct LobbySectionConfig {
    std::string ThemeName;
    std::string PrefabReference; // the key of its art
    int64_t PixelWidth = 0;
};

struct LobbySectionsConfig {
    const LobbySectionConfig* Find(std::string_view theme) const; // in any letter case; none when it is unknown
    bool HasTheme(std::string_view theme) const { return Find(theme); }

    std::vector<LobbySectionConfig> LobbySections;
};

}

template <>
struct Runtime::AssetType<App::LobbySectionsConfig> : Runtime::ConfigAsset<App::LobbySectionsConfig> {};
