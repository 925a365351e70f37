// Configuration that designers change: a data file, read as a record with JSON_FIELDS (runtime/data/JsonFields.h). Its
// members may be assets too.
//
//     template <> struct Runtime::AssetType<LobbyConfig> : Runtime::ConfigAsset<LobbyConfig> {};
//     Asset<LobbyConfig> config = Assets::LoadNow<LobbyConfig>("LobbyConfig");
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/data/JsonFields.h"

namespace Runtime {

template <class T>
struct ConfigAsset {
    static constexpr std::string_view Name = "data";
    static constexpr bool Threaded = false; // it loads what it names
    static Asset<T> Read(std::string_view, std::span<const std::byte> bytes) {
        std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        return std::make_shared<T>(FromJson<T>(Json::Parse(text, true)));
    }
};

}
