/*
 * Lists the fields of the blast configs that are read from JSON; a new field has to be added here
 * too.
 */
#include "app/features/blast/BlastConfigs.h"

namespace App {

JSON_FIELDS(BlastAudioConfig, JSON_KEYS(BlastAudioConfig, MusicIntro, Music))
JSON_FIELDS(BlastGameConfig, JSON_KEYS(BlastGameConfig, InfoCooldownTotalHours))
JSON_FIELDS(BlastIndicatorConfig,
            JSON_KEYS(BlastIndicatorConfig, CollectTooltipCooldown, TimerFirstEnterShowCooldown, TooltipHideTime))

}
