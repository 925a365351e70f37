// Settings that designers change: data files under "Configs/", read at start.
#pragma once

#include "app/Runtime.h"
#include "app/ui/stage/Covers.h"
#include "runtime/assets/Config.h"
#include "runtime/draw/Sprite.h"
#include "runtime/sound/SoundClip.h"

namespace App {

struct ServerConfig {
    float IntervalBeforeShowingReconnection = 2; // seconds
};

// Which full screens there are.
struct ScreenConfigEntry {
    std::string ScreenType;     // its class; it stands for the classes that this one derives from, too
    std::string ResourcePath;   // the key of its template; empty: the name of the class that was asked for
    bool NestedInCanvas = true; // false: it stands in the world
    CoverKind Cover = CoverKind::Screen;
};
struct ScreensConfig {
    std::vector<ScreenConfigEntry> ScreenData;
};

// How the music makes room for what happens. Durations in seconds, volumes from 0 to 1.
struct AudioConfig {
    float AllowedIdleDuration = 10;
    float VolumeReductionDuration = 5, VolumeResumeDuration = 2, VolumeDropDuration = 1;
    float SmallReducedVolumeValue = 0.5f, LargeReducedVolumeValue = 0.1f;
};

NAMED_ENUM(LoadingViewType, Default, SlotLoadingWithBg, AllInLoading)
struct LoadingViewData {
    LoadingViewType Type = LoadingViewType::Default;
    std::string ResourceLocation; // its template
};
struct LoadingConfig {
    std::vector<LoadingViewData> ViewData;
    float CrownMaxDisplayTime = 10; // seconds
};

struct GenericAudioConfig {
    Asset<SoundClip> ClaimCoins;
};
struct VipTierConfig {
    std::vector<Asset<Sprite>> Icons; // by tier
};

}

#define CONFIG_ASSET(Config)                                                                                           \
    template <>                                                                                                        \
    struct Runtime::AssetType<App::Config> : ConfigAsset<App::Config> {}
CONFIG_ASSET(ServerConfig);
CONFIG_ASSET(ScreensConfig);
CONFIG_ASSET(AudioConfig);
CONFIG_ASSET(LoadingConfig);
CONFIG_ASSET(GenericAudioConfig);
CONFIG_ASSET(VipTierConfig);
#undef CONFIG_ASSET
