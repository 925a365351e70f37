// A slot machine as its definition file describes it: what all its game modes share, and the modes.
#pragma once

#include "engine/core/definition/Presentation.h"
#include "runtime/data/OrderedMap.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace KVR::SlotEngine::Client::SDF {

// Where a definition's shared defaults lie: the folder "settings/" beside it.
struct SettingsFile {
    std::string name; // a label
    std::string filename;
};

struct Jackpot {
    std::optional<double> win_bonus_percentage; // of the bet, added to the value that is shown
};

struct GlobalDefinitions {
    std::string game_name; // also the machine's folder and label of its assets
    std::vector<SettingsFile> settings_files;
    OrderedMap<std::string, Jackpot> jackpot_list; // by jackpot id
};

NAMED_ENUM(GameType, UNDEFINED, SLOT, WHEEL, PICKEM, MATCH)
WIRE_NAMES(GameType, "undefined", "slot", "wheel", "pickem", "match")

// What the definitions of all kinds of games share: the mode's sounds. The levels and fades change the machine's own
// defaults, and only those of the mode "main" count. Decibels and milliseconds.
struct GameDefinition {
    virtual ~GameDefinition() = default;

    std::optional<int> connection_time_out;
    std::optional<int> music_fadein_duration;
    std::optional<int> music_fadeout_duration;
    std::optional<int> music_duration;
    std::optional<bool> music_loop;
    std::optional<float> music_master_full_volume;
    std::optional<float> soundfx_master_full_volume;
    std::optional<float> fadeout_volume;
    std::optional<bool> fadein_onplay;
    std::optional<float> music_volume_change_when_fx;
    std::optional<int> music_volume_fade_duration_when_fx;
    std::optional<int> music_volume_fade_duration_when_no_fx;
    std::vector<AudioClipSetting> sound_list;
};

struct GameMode {
    GameType type = GameType::UNDEFINED;
    bool popup = false; // shown over the mode before it
    std::string entry_animation, entry_sound, exit_animation, exit_sound;
    std::optional<int> spinresult_max_connection_time; // milliseconds that the engine's own client waits for a result
    std::shared_ptr<GameDefinition> game_definition;   // of the class that `type` says
};

struct Root {
    GlobalDefinitions global_definitions;
    OrderedMap<std::string, GameMode> game_modes; // in the file's order; a loaded machine has "main"

    // The definition of a mode, or none: no such mode, or one of another kind.
    //
    //     if (auto slot = root.Definition<SlotGameDefinition>("main")) reels = slot->number_of_reels;
    template <class T>
    std::shared_ptr<T> Definition(std::string_view mode) const {
        auto found = game_modes.find(mode);
        return found == game_modes.end() ? nullptr : std::dynamic_pointer_cast<T>(found->second.game_definition);
    }
};

}
