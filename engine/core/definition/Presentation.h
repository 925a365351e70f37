// How a machine presents itself: celebrations of wins, texts, sounds, animations. Milliseconds, unless said otherwise.
#pragma once

#include "engine/core/Records.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace KVR::SlotEngine::Client::SDF {

NAMED_ENUM(WinCelebrationStyle, PARALLEL_SERIAL, PARALLEL, PARALLEL_LOOP, SERIAL, SERIAL_LOOP, BIGWIN)
WIRE_NAMES(WinCelebrationStyle, "parallel_all", "parallel", "parallel_loop", "serial", "serial_loop", "bigwin")

// Whatever is absent is decided by the component that shows it.
struct WinCelebrationOptions {
    std::optional<std::vector<WinCelebrationStyle>> win_celebration_order;
    std::vector<WinCelebrationStyle> win_celebration_flow_include_filter;
    std::optional<float> payline_thickness;
    std::optional<bool> show_paylines;
    std::optional<bool> show_animations;
    std::optional<bool> show_bigwin_animations;
    int bigwin_animation_delay = 0;
    std::optional<bool> show_coin_countup;
    std::optional<bool> step_through_paylines;
    std::optional<bool> step_through_animationlines;
    std::optional<float> payline_sides_width;
    std::optional<float> payline_minimum_spacing;
    std::optional<float> payline_maximum_spacing;
    std::optional<int> payline_blink_on_time; // lines blink when both times are there
    std::optional<int> payline_blink_off_time;
    std::optional<int> payline_duration;
    std::optional<float> scale_animation_big_scale_size;
    std::optional<float> scale_animation_small_scale_size;
    std::optional<int> scale_animation_big_scale_duration;
    std::optional<int> scale_animation_small_scale_duration;
    std::optional<int> scale_animation_loop_cycles;
    std::optional<int> spine_animation_duration;
    std::optional<bool> five_kind; // whether the app is told about wins of five and six of a kind
    std::optional<bool> six_kind;
};

struct TextLocationParams {
    std::string location_id; // a TextLocationId, in any case
    std::string localization_id;
    int text_duration = 0;
    // One text for each entry of the first list, with the arguments at its index. Without a list: one, with zeros.
    std::optional<std::vector<int64_t>> param1;
    std::vector<int64_t> param2, param3;
    bool cycle_messages = false;

    // While it is shown.
    int currentParam = 0;
    float currentTime = 0;
    bool processedParams = false;
};

// Texts that are shown the first time a signal is handled.
struct TextEvent {
    std::string event_name; // the signal's full name
    std::vector<TextLocationParams> textloc_params;
};

NAMED_ENUM(CountStyle, DURATION, RATE)
WIRE_NAMES(CountStyle, "duration", "rate")

// A text whose number counts up.
struct CountingText {
    std::string localization_id;
    int param_index = 0; // of the argument that counts, from 1
    CountStyle counting_style = CountStyle::DURATION;
    int time = 0;                                    // milliseconds, or units a second
    bool ignore_textLocationParams_duration = false; // the text stays as long as the count
    std::string counting_sound;
    bool use_default_sound = false;

    int64_t prev_value = 0; // where the next count starts
};

// A text whose large numbers are written short.
struct ShortenedNumberText {
    std::string localization_id;
    std::vector<int> param_indices; // from 1
    int64_t shorten_all_above_value = 0;
};

NAMED_ENUM(ClipType, SOUNDFX, MUSIC)
WIRE_NAMES(ClipType, "soundfx", "music")

// One sound of a mode. Levels in decibels.
struct AudioClipSetting {
    ClipType clip_type = ClipType::SOUNDFX;
    std::string sound_file;
    std::optional<float> full_volume;
    std::optional<float> fadeout_volume;
    bool fadein_onplay = true;
    std::optional<int> fadein_duration;
    std::optional<int> fadeout_duration;
    std::optional<int> duration; // when it does not loop
    bool loop = false;
    bool muted = false;

    Asset<SoundClip> audioClip; // once the audio manager has loaded it
};

struct BigWinAnimation {
    std::string animation;
    bool loop = false;
    std::optional<int> duration; // of a looping one
    std::optional<int> loops;    // of a looping one without duration
};

struct SlotAnimationEvent {
    std::string animation;
    std::string event_name; // the full name of the signal that starts it
    bool loop = false;
    int duration = 0;
    int loops = 0;
};

}
