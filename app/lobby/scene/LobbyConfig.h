// What designers settle about the lobby: Configs/LobbyConfig.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Config.h"
#include "runtime/core/Math.h"

namespace App {

// One machine's tile where it differs from the template. A zero vector changes nothing.
struct MachineItemTransformConfig {
    std::string ClientName;
    bool IsBig = false;
    Vec2 Size, ImagePos, SkeletonPos, UnityAnimPos;
    Vec3 ImageScale, SkeletonScale, UnityAnimScale;
};

struct LobbyConfig {
    Asset<SoundClip> Music, MachineClick;
    std::vector<MachineItemTransformConfig> MachineItemTransformConfigs;
    bool StageLiveDealerLobbyEnabled = false, ProductionLiveDealerLobbyEnabled = false;
};

}

template <>
struct Runtime::AssetType<App::LobbyConfig> : Runtime::ConfigAsset<App::LobbyConfig> {};
