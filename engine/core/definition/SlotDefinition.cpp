/*
 * Ties the members of the structs that all game modes share to keys of the definition file, so
 * that JSON can fill them.
 */
#include "engine/core/definition/SlotDefinition.h"

#include "runtime/data/JsonFields.h"

namespace KVR::SlotEngine::Client::SDF {

// A member that its list leaves out is not filled through it: GameMode omits game_definition,
// whose class depends on the type, and Root omits game_modes.
JSON_FIELDS(SettingsFile, JSON_KEYS(SettingsFile, name, filename))
JSON_FIELDS(Jackpot, JSON_KEYS(Jackpot, win_bonus_percentage))
JSON_FIELDS(GlobalDefinitions, JSON_KEYS(GlobalDefinitions, game_name, settings_files, jackpot_list))
JSON_FIELDS(GameDefinition,
            JSON_KEYS(GameDefinition, connection_time_out, music_fadein_duration, music_fadeout_duration,
                      music_duration, music_loop, music_master_full_volume, soundfx_master_full_volume, fadeout_volume,
                      fadein_onplay, music_volume_change_when_fx, music_volume_fade_duration_when_fx,
                      music_volume_fade_duration_when_no_fx, sound_list))
JSON_FIELDS(GameMode, JSON_KEYS(GameMode, type, popup, entry_animation, entry_sound, exit_animation, exit_sound,
                                spinresult_max_connection_time))
JSON_FIELDS(Root, JSON_KEYS(Root, global_definitions))

}
