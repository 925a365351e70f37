// Which celebrations a spin's win may get, by how large it is. The asset "WinAnimationsConfig".
#pragma once

#include "runtime/assets/Config.h"
#include "runtime/data/NamedEnum.h"

#include <string>
#include <vector>

namespace KVR::SlotEngine::Client::Animations::Win {

NAMED_ENUM(WinAnimationType, Small, Medium, Big, Mega, Legendary)

struct WinAnimationData {
    WinAnimationType Type = WinAnimationType::Small;
    std::string Id;  // the name of its template; "": that of its type, such as "BigWin"
    int Weight = 1;  // how often it is chosen among those of its type
    float Delay = 0; // seconds in which the player sees what has won, before it covers the reels

    std::string AssetName() const { return Id.empty() ? std::string(Runtime::EnumName(Type)) + "Win" : Id; }
};

struct WinAnimationsConfig {
    bool CalculateLocally = false; // the size follows from win and bet; otherwise the app says it
    std::vector<WinAnimationData> Animations;
};

}

template <>
struct Runtime::AssetType<KVR::SlotEngine::Client::Animations::Win::WinAnimationsConfig>
    : Runtime::ConfigAsset<KVR::SlotEngine::Client::Animations::Win::WinAnimationsConfig> {};
