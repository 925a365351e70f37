/*
 * Ties the designers' settings to JSON keys named like the fields, so renaming a field means
 * changing the data files too.
 */
#include "app/core/config/Configs.h"

#include "runtime/templates/FieldTypes.h"

namespace App {

// A field missing from these lists is not read and keeps its default; a new setting needs an entry
// here as well.
JSON_FIELDS(ServerConfig, JSON_KEYS(ServerConfig, IntervalBeforeShowingReconnection))
JSON_FIELDS(ScreenConfigEntry, JSON_KEYS(ScreenConfigEntry, ScreenType, ResourcePath, NestedInCanvas, Cover))
JSON_FIELDS(ScreensConfig, JSON_KEYS(ScreensConfig, ScreenData))
JSON_FIELDS(AudioConfig, JSON_KEYS(AudioConfig, AllowedIdleDuration, VolumeReductionDuration, VolumeResumeDuration,
                                   VolumeDropDuration, SmallReducedVolumeValue, LargeReducedVolumeValue))
JSON_FIELDS(LoadingViewData, JSON_KEYS(LoadingViewData, Type, ResourceLocation))
JSON_FIELDS(LoadingConfig, JSON_KEYS(LoadingConfig, ViewData, CrownMaxDisplayTime))
JSON_FIELDS(GenericAudioConfig, JSON_KEYS(GenericAudioConfig, ClaimCoins))
JSON_FIELDS(VipTierConfig, JSON_KEYS(VipTierConfig, Icons))

}
