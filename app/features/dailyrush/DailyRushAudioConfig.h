/*
 * Groups the sound clips of the daily rush popup and makes the struct loadable as a config asset.
 */
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Config.h"
#include "runtime/sound/SoundClip.h"

namespace App {

struct DailyRushAudioConfig {
    Asset<SoundClip> ClaimButton, CongratsPopup, NewMissionReveal, OpenClaimPopup, OpenPopup, VSign;
};

}

template <>
struct Runtime::AssetType<App::DailyRushAudioConfig> : ConfigAsset<App::DailyRushAudioConfig> {};
