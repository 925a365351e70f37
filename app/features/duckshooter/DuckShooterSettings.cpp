/*
 * Ties the members of the duck shooter's settings structs to JSON, so that designers' values can
 * be read into them. The lists hold nothing but the members' names, so odd spellings such as
 * horizontalDistanse belong to the data format too, and a renamed member needs its configs changed
 * with it. A new member has to be added to its list here as well as to the struct.
 * RewardTextSettins is listed as derived, so it names just its own member and leaves the rest to
 * TextSettings.
 */
#include "app/features/duckshooter/DuckShooterSettings.h"

#include "runtime/animation/AnimationClip.h"
#include "runtime/templates/Template.h"

namespace App {

JSON_FIELDS(GunSettings, JSON_KEYS(GunSettings, moveDuration, delayBeforeShoot, impactTargetDelay, moveEase))
JSON_FIELDS(TargetDrownSettings,
            JSON_KEYS(TargetDrownSettings, delayBeforeSelectedDrown, delayBeforeMissedDrown, drownDuration,
                      drownVerticalIndent, delayBetweenMissedDrown, delayBeforeShowMissedReaction))
JSON_FIELDS(MultiplierSettings,
            JSON_KEYS(MultiplierSettings, moveDuration, horizontalDistanse, moveDelay, fadeDuration))
JSON_FIELDS(TextSettings, JSON_KEYS(TextSettings, textPrefab, upMoveDuration, upMoveDelay, startVerticalIndent,
                                    endVerticalIndent, rewardEase))
JSON_FIELDS_DERIVED(RewardTextSettins, TextSettings, JSON_KEYS(RewardTextSettins, floatingRewardDelay))
JSON_FIELDS(PrizeTextSettings, JSON_KEYS(PrizeTextSettings, rewardTextSettings, missedTextSettings))
JSON_FIELDS(AnimationsStorage, JSON_KEYS(AnimationsStorage, idleClips, select, attention, impact, tint, drown))
JSON_FIELDS(TemplateInfo, JSON_KEYS(TemplateInfo, templateId, templatePrefab))
JSON_FIELDS(TemplateStorage, JSON_KEYS(TemplateStorage, templates))
JSON_FIELDS(MinMaxValue, JSON_KEYS(MinMaxValue, min, max))
JSON_FIELDS(AwardSystemConfig,
            JSON_KEYS(AwardSystemConfig, rewardName, ItemToSpawn, Amount, MaxAmount, Spread, SpawnDelayIncreaseRate,
                      NoiseDuration, DelayRandomDuration, MoveRandomDuration, EaseType))

}
