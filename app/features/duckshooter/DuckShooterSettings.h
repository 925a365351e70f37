// What designers tune of the duck shooter. Times are seconds, distances world units.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Config.h"
#include "runtime/templates/FieldTypes.h"

namespace App {

// The three times follow one another from the pick to the hit. With the defaults that is 1 + 0.3 +
// 1, so OnShoot comes 2.3 seconds after the target is selected.
struct GunSettings {
    float moveDuration = 1, delayBeforeShoot = 0.3f, impactTargetDelay = 1;
    Easing moveEase = Ease::OutSine;
};

struct TargetDrownSettings {
    float delayBeforeSelectedDrown = 0.3f, delayBeforeMissedDrown = 1, drownDuration = 1;
    float drownVerticalIndent = -200; // in the units of the duck's row
    float delayBetweenMissedDrown = 0.6f, delayBeforeShowMissedReaction = 0.6f;
};

struct MultiplierSettings {
    // The distance is added to the prize's x, so that the copy lands beside the amount; a negative
    // one puts it on the left.
    float moveDuration = 0, horizontalDistanse = 0, moveDelay = 0, fadeDuration = 0.6f;
};

struct TextSettings {
    Asset<Template> textPrefab;
    // Both indents count from the duck's height. With the defaults, a duck at 200 has its text
    // start at 50 and rise to 200.
    float upMoveDuration = 0.6f, upMoveDelay = 0, startVerticalIndent = -150, endVerticalIndent = 0;
    Easing rewardEase = Ease::InExpo;
};
struct RewardTextSettins : TextSettings {
    float floatingRewardDelay = 1;
};
struct PrizeTextSettings {
    RewardTextSettins rewardTextSettings;
    TextSettings missedTextSettings;
};

struct AnimationsStorage {
    // One of these is drawn for each duck. With none, the controller's own idle clip stays, as it
    // does for any empty clip below.
    std::vector<Asset<AnimationClip>> idleClips;
    Asset<AnimationClip> select, attention, impact, tint, drown;
};

struct TemplateInfo {
    std::string templateId;
    Asset<Template> templatePrefab;
};
struct TemplateStorage {
    std::vector<TemplateInfo> templates;
};

// The two ends of a random draw. Left at 0 and 0 it gives 0, which means no wait.
struct MinMaxValue {
    float min = 0, max = 0;
};
struct AwardSystemConfig {
    std::string rewardName;
    Asset<Template> ItemToSpawn;
    // Amount is used when a caller asks for 0, while MaxAmount caps other requests.
    int Amount = 10, MaxAmount = 20;
    // The rate is multiplied by the item's index: at 0.05 the fourth item waits 0.15 seconds
    // longer than the first, before its random noise.
    float Spread = 0.5f, SpawnDelayIncreaseRate = 0.05f;
    MinMaxValue NoiseDuration, DelayRandomDuration, MoveRandomDuration;
    Easing EaseType = Ease::Linear;
};

}

// These stand outside App because a specialization must be declared in a namespace that encloses
// its template, which is in Runtime.
template <>
struct Runtime::AssetType<App::GunSettings> : Runtime::ConfigAsset<App::GunSettings> {};
template <>
struct Runtime::AssetType<App::TargetDrownSettings> : Runtime::ConfigAsset<App::TargetDrownSettings> {};
template <>
struct Runtime::AssetType<App::MultiplierSettings> : Runtime::ConfigAsset<App::MultiplierSettings> {};
template <>
struct Runtime::AssetType<App::PrizeTextSettings> : Runtime::ConfigAsset<App::PrizeTextSettings> {};
template <>
struct Runtime::AssetType<App::AnimationsStorage> : Runtime::ConfigAsset<App::AnimationsStorage> {};
template <>
struct Runtime::AssetType<App::TemplateStorage> : Runtime::ConfigAsset<App::TemplateStorage> {};
template <>
struct Runtime::AssetType<App::AwardSystemConfig> : Runtime::ConfigAsset<App::AwardSystemConfig> {};
