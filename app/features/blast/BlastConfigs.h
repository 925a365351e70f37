// What designers set for the blast event, in content/blast/data/Configs.
#pragma once

#include "app/core/config/Configs.h"

namespace App {

struct BlastAudioConfig {
    Asset<SoundClip> MusicIntro, Music;
};

struct BlastGameConfig {
    float InfoCooldownTotalHours = 0;
};

// Seconds. A machine that is entered within a cooldown after the one before goes without that greeting.
struct BlastIndicatorConfig {
    float CollectTooltipCooldown = 0, TimerFirstEnterShowCooldown = 0;
    float TooltipHideTime = 0;
};

}

template <>
struct Runtime::AssetType<App::BlastAudioConfig> : ConfigAsset<App::BlastAudioConfig> {};
template <>
struct Runtime::AssetType<App::BlastGameConfig> : ConfigAsset<App::BlastGameConfig> {};
template <>
struct Runtime::AssetType<App::BlastIndicatorConfig> : ConfigAsset<App::BlastIndicatorConfig> {};
