// What designers set for the gold rush's board.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Config.h"
#include "runtime/sound/SoundClip.h"

namespace App {

struct GoldRushAudioConfig {
    Asset<SoundClip> CoinCollect, Gold, GoldCollected, MinerMove, DynamiteFly, DynamiteExplode;
};
struct GoldRushViewConfig {
    float RailProgressMinerSpeed = 0.5f;
};

}

// Makes Asset<GoldRushAudioConfig> load as a config asset. The specialisation has to be seen
// before the first use that needs it, so code with such an asset must include this header.
template <>
struct Runtime::AssetType<App::GoldRushAudioConfig> : ConfigAsset<App::GoldRushAudioConfig> {};
template <>
struct Runtime::AssetType<App::GoldRushViewConfig> : ConfigAsset<App::GoldRushViewConfig> {};
