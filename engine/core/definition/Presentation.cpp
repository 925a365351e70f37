/*
 * Lists the JSON keys for the structs that describe how wins, texts, sounds and animations are
 * presented; it holds no logic beyond that binding.
 */
#include "engine/core/definition/Presentation.h"

#include "runtime/data/JsonFields.h"
#include "runtime/sound/SoundClip.h"

namespace KVR::SlotEngine::Client::SDF {

// Each entry is both the member's name and the key in the definition, so renaming a member here
// changes what files must contain. That is why ignore_textLocationParams_duration has to keep its
// mixed spelling. The structs have separate lists even where they overlap: BigWinAnimation and
// SlotAnimationEvent both name animation, loop, duration and loops, and a new key meant for both
// must be added to each.
JSON_FIELDS(WinCelebrationOptions,
            JSON_KEYS(WinCelebrationOptions, win_celebration_order, win_celebration_flow_include_filter,
                      payline_thickness, show_paylines, show_animations, show_bigwin_animations, bigwin_animation_delay,
                      show_coin_countup, step_through_paylines, step_through_animationlines, payline_sides_width,
                      payline_minimum_spacing, payline_maximum_spacing, payline_blink_on_time, payline_blink_off_time,
                      payline_duration, scale_animation_big_scale_size, scale_animation_small_scale_size,
                      scale_animation_big_scale_duration, scale_animation_small_scale_duration,
                      scale_animation_loop_cycles, spine_animation_duration, five_kind, six_kind))
JSON_FIELDS(TextLocationParams, JSON_KEYS(TextLocationParams, location_id, localization_id, text_duration, param1,
                                          param2, param3, cycle_messages))
JSON_FIELDS(TextEvent, JSON_KEYS(TextEvent, event_name, textloc_params))
JSON_FIELDS(CountingText, JSON_KEYS(CountingText, localization_id, param_index, counting_style, time,
                                    ignore_textLocationParams_duration, counting_sound, use_default_sound))
JSON_FIELDS(ShortenedNumberText,
            JSON_KEYS(ShortenedNumberText, localization_id, param_indices, shorten_all_above_value))
JSON_FIELDS(AudioClipSetting, JSON_KEYS(AudioClipSetting, clip_type, sound_file, full_volume, fadeout_volume,
                                        fadein_onplay, fadein_duration, fadeout_duration, duration, loop, muted))
JSON_FIELDS(BigWinAnimation, JSON_KEYS(BigWinAnimation, animation, loop, duration, loops))
JSON_FIELDS(SlotAnimationEvent, JSON_KEYS(SlotAnimationEvent, animation, event_name, loop, duration, loops))

}
