/*
 * Decides which clip and setting each type of sound uses in the mode being shown, and manages the
 * sources that play them. Awake creates the channels, so it has to run before Initialize, which
 * reads the clips of the modes, shares them out and fills the channels for "main". After that
 * OnSetSpinMode exchanges only the channels whose setting differs in the new mode. Settings are
 * shared pointers, so modes that share a clip share one setting, and comparing pointers tells
 * whether anything changes. Spare sources go round between GetAudioSource, their users and
 * TakeBack.
 */
#include "engine/wins/audio/AudioManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/Audio.h"
#include "engine/wins/ModeOptions.h"
#include "engine/wins/audio/LowerCase.h"
#include "runtime/core/Log.h"
#include "runtime/sound/Mixer.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE_AS("Engine.AudioManager", AudioManager, Component, musicMasterMixerGroup, soundFXMasterMixerGroup,
          soundFXMasterFullVolume, musicMasterFullVolume, defaultFadeOutVolume, defaultFadeinOnplay, defaultLoop,
          defaultFadeinDuration, defaultFadeoutDuration, defaultDuration, useDefaultSettings, musicVolumeChangeWhenFX,
          musicVolumeFadeDurationWhenFX, musicVolumeFadeDurationWhenNoFX)

void AudioManager::Awake() {
    mixerGroups = Mixer::GroupsUnder(musicMasterMixerGroup);
    // Channel() uses the SoundType as an index, so there has to be one entry for each type, in the
    // order of the enum.
    for ([[maybe_unused]] auto& type : EnumEntries(SoundType{}))
        builtInAudioSources.push_back({&Object().Add<SoundSource>(), nullptr, {}});
    ListenToSounds();
    ListenToLevels();
    SignalHub::Global().AddListener<Project::Audio::SetSpinModeSignal>(*this, &AudioManager::OnSetSpinMode);
}

// --- what there is to play

Routine AudioManager::Initialize(Machine machine) {
    // OnSetSpinMode does nothing for the mode it already shows. Without this, a machine loaded
    // while "main" was shown would never get its channels filled.
    spinMode.clear();
    modeToAudioClipSettings.clear();
    globalAudioSettings.clear();
    _modes.clear();
    auto root = machine.sdf->root;
    for (auto& [mode, gameMode] : root->game_modes) {
        if (!gameMode.game_definition) continue;
        auto& definition = *gameMode.game_definition;
        if (mode == "main") TakeDefaults(definition);
        auto clips = co_await AddressablesManager::Instance().FindAddressables<SoundClip>(
            {machine.assetPath, AddressablesManager::NormalizeModeName(mode), "Sounds"});
        if (gameMode.type != SDF::GameType::SLOT) {
            auto shared = co_await AddressablesManager::Instance().FindAddressables<SoundClip>({"Bonus", "Sounds"});
            clips.insert(clips.begin(), shared.begin(), shared.end()); // the machine's own take their place
        }
        modeToAudioClipSettings[mode] = ReadMode(definition, clips);
        _modes.push_back(mode);
    }
    // Has to wait until all modes are read, since it counts how many of them have each clip.
    ShareAmongModes();
    Mixer::SetLevel(soundFXMasterMixerGroup, soundFXMasterFullVolume);
    Mixer::SetLevel(musicMasterMixerGroup, musicMasterFullVolume);
    SetDefaultAudioClipSettings();
    // Empties every channel that has no global setting, so it has to come before OnSetSpinMode
    // fills those from "main".
    SetDefaultAudioSources();
    OnSetSpinMode("main");
    OnOverrideMusicVolumeWhenNotSpinning(true);
}

void AudioManager::TakeDefaults(const SDF::GameDefinition& main) {
    Take(defaultDuration, main.music_duration);
    Take(defaultFadeinDuration, main.music_fadein_duration);
    Take(defaultFadeoutDuration, main.music_fadeout_duration);
    Take(defaultLoop, main.music_loop);
    Take(musicMasterFullVolume, main.music_master_full_volume);
    Take(soundFXMasterFullVolume, main.soundfx_master_full_volume);
    Take(defaultFadeOutVolume, main.fadeout_volume);
    Take(defaultFadeinOnplay, main.fadein_onplay);
    Take(musicVolumeChangeWhenFX, main.music_volume_change_when_fx);
    Take(musicVolumeFadeDurationWhenFX, main.music_volume_fade_duration_when_fx);
    Take(musicVolumeFadeDurationWhenNoFX, main.music_volume_fade_duration_when_no_fx);
}

AudioManager::Settings AudioManager::ReadMode(const SDF::GameDefinition& definition,
                                              const std::vector<Asset<SoundClip>>& clips) {
    Settings settings;
    for (auto& sound : definition.sound_list)
        settings[LowerCase(sound.sound_file)] = std::make_shared<SDF::AudioClipSetting>(sound);
    // Comes before the clips, so that MakeSetting already gives none of the defaults in this mode.
    // It stays off for the modes read after it.
    if (!definition.sound_list.empty()) useDefaultSettings = false;
    for (auto& clip : clips) {
        auto name = LowerCase(clip->name);
        auto& setting = settings[name];
        if (!setting) setting = MakeSetting(name);
        // Of two clips with one name the later wins, which is why Initialize puts the shared ones
        // in front.
        setting->audioClip = clip;
    }
    // A listed sound without a clip is dropped here. SetDefaultAudioClipSettings relies on this
    // when it asks each clip for its length.
    std::erase_if(settings, [](auto& entry) { return !entry.second->audioClip; });
    return settings;
}

AudioManager::SettingPtr AudioManager::MakeSetting(const std::string& name) const {
    auto setting = std::make_shared<SDF::AudioClipSetting>();
    // Without the defaults the new setting has no fade times, so the clip plays straight through
    // its channel.
    if (useDefaultSettings) {
        setting->full_volume = soundFXMasterFullVolume;
        setting->fadein_onplay = defaultFadeinOnplay;
        setting->fadein_duration = defaultFadeinDuration;
        setting->fadeout_duration = defaultFadeoutDuration;
        setting->duration = defaultDuration;
        setting->loop = defaultLoop;
    }
    // The type decides which master the clip plays on and keeps music from starting again while it
    // is playing.
    if (name == EnumName(SoundType::bgmusic) || name == EnumName(SoundType::respinbgmusic))
        setting->clip_type = SDF::ClipType::MUSIC;
    return setting;
}

// A clip that one mode alone has plays in all. One that several have is lent to those that lack it, by the first.
void AudioManager::ShareAmongModes() {
    std::map<std::string, std::pair<SettingPtr, int>> found;
    for (auto& mode : _modes)
        for (auto& [name, setting] : modeToAudioClipSettings[mode]) {
            // Modes are walked in the definition's order, so `first` is the setting of the
            // earliest mode that has the clip. If main and free spins have "bgmusic" and a bonus
            // does not, the count is 2 and the bonus gets the one that comes first.
            auto& [first, count] = found[name];
            if (count++ == 0) first = setting;
        }
    for (auto& [name, entry] : found) {
        if (entry.second == 1)
            globalAudioSettings[name] = entry.first;
        else
            for (auto& [mode, settings] : modeToAudioClipSettings)
                settings.try_emplace(name, entry.first);
    }
}

// What fades plays at full level for the rest of the clip.
void AudioManager::SetDefaultAudioClipSettings() {
    for (auto& [mode, settings] : modeToAudioClipSettings)
        for (auto& [name, setting] : settings) {
            // A setting that several modes share is met more than once. The first visit gives it a
            // duration, so later ones pass over it.
            if (setting->duration || (!setting->fadein_duration && !setting->fadeout_duration)) continue;
            int length = int(setting->audioClip->Length() * 1000);
            // A clip of 10 seconds with fades of 2000 and 2500 gets a duration of 5500. One of 3
            // seconds with two fades of 2500 would get -2000, so it plays its whole 3000 and loses
            // its fades.
            int rest = length - setting->fadein_duration.value_or(0) - setting->fadeout_duration.value_or(0);
            setting->duration = rest < 0 ? length : rest;
            if (rest >= 0) continue;
            setting->fadein_duration = setting->fadeout_duration = 0;
            Log::Warning("Can't fade {}, fadein_duration + fadeout_duration > audioClip duration, include duration and "
                         "loop",
                         name);
        }
}

void AudioManager::SetDefaultAudioSources() {
    for (auto& entry : EnumEntries(SoundType{})) {
        auto& channel = Channel(SoundType(entry.value));
        // Has to come before UseSetting, which moves the source to a master group. After that the
        // fading group could no longer be found from the source and would never return to the free
        // ones.
        StopFading(channel);
        auto setting = globalAudioSettings.find(std::string(entry.name));
        UseSetting(channel, setting == globalAudioSettings.end() ? nullptr : setting->second);
    }
}

void AudioManager::OnSetSpinMode(const std::string& mode) {
    auto settings = modeToAudioClipSettings.find(mode);
    // A mode without sounds of its own is shown with those of "main". If that is the mode already
    // shown, the channels stay as they are.
    if (settings == modeToAudioClipSettings.end()) settings = modeToAudioClipSettings.find("main");
    if (settings == modeToAudioClipSettings.end() || settings->first == spinMode) return;
    spinMode = settings->first;
    for (auto& entry : EnumEntries(SoundType{})) {
        std::string name(entry.name);
        // Global clips were put on their channels by SetDefaultAudioSources and are the same in
        // all modes, so they play on through the change.
        if (globalAudioSettings.contains(name)) continue;
        const auto found = settings->second.find(name);
        const SettingPtr setting = found == settings->second.end() ? nullptr : found->second;
        auto& channel = Channel(SoundType(entry.value));
        // Both modes share this setting, or both have none, so a sound that is playing is not cut.
        if (setting == channel.audioClipSetting) continue;
        // Asked before the channel is changed, while the source still tells whether the last
        // mode's clip was playing. A mode that has nothing for this type counts as an effect here,
        // so nothing is started for it.
        const bool isMusic = channel.audioSource->IsPlaying() && MasterOf(setting) == musicMasterMixerGroup;
        StopFading(channel);
        UseSetting(channel, setting);
        if (isMusic) OnPlaySoundType(SoundType(entry.value)); // the mode's own in place of the last one's
    }
    if (_returnsInNextMode) OnPlayBGMusic();
}

void AudioManager::UseSetting(AudioSourceSettings& channel, const SettingPtr& setting) {
    channel.audioClipSetting = setting;
    channel.audioSource->SetClip(setting ? setting->audioClip : nullptr);
    channel.audioSource->SetGroup(MasterOf(setting));
}

const std::string& AudioManager::MasterOf(const SettingPtr& setting) const {
    bool isMusic = setting && setting->clip_type == SDF::ClipType::MUSIC;
    return isMusic ? musicMasterMixerGroup : soundFXMasterMixerGroup;
}

AudioManager::SettingPtr AudioManager::GetAudioClipSettings(const std::string& mode, const std::string& name) const {
    // Global settings come first. The name has to be in lower case already, as the keys are, and
    // the answer is null when neither place has it.
    if (auto found = globalAudioSettings.find(name); found != globalAudioSettings.end()) return found->second;
    auto settings = modeToAudioClipSettings.find(mode);
    if (settings == modeToAudioClipSettings.end()) return nullptr;
    auto found = settings->second.find(name);
    return found == settings->second.end() ? nullptr : found->second;
}

Asset<SoundClip> AudioManager::FindClip(const std::string& name) const {
    auto setting = GetAudioClipSettings(spinMode, name);
    return setting ? setting->audioClip : nullptr;
}

// --- spare sources. Those that have fallen silent come back when one is needed.

SoundSource& AudioManager::GetAudioSource() {
    for (auto sound = guidToAPIAudioSources.begin(); sound != guidToAPIAudioSources.end();) {
        // Moves on before the sound is stopped, because removing an entry from the map would
        // invalidate an iterator that still points to it.
        auto current = sound++;
        // During a pause a silent source may only be held, so it is not taken away from the app's
        // sound.
        if (!current->second.audioSource->IsPlaying() && !audioManagerPaused) OnStopSound(current->first);
    }
    for (auto& [kind, sources] : lentAudioSources)
        std::erase_if(sources, [this](auto& source) {
            if (source->IsPlaying()) return false;
            // Taking back inside the test is sound because erase_if asks about each element just
            // once.
            TakeBack(*source);
            return true;
        });
    // A new source is added only when no spare one is left, so their number follows the most that
    // were needed at once.
    if (availableAudioSources.empty()) return Object().Add<SoundSource>();
    auto source = availableAudioSources.front();
    availableAudioSources.erase(availableAudioSources.begin());
    return *source;
}

// The caller has to drop the source from its own list, or it could be handed out while still in
// use there. The mixer group stays as it was.
void AudioManager::TakeBack(SoundSource& source) {
    source.Stop();
    source.SetClip(nullptr);
    source.SetLoop(false);
    availableAudioSources.push_back(&source);
}

void AudioManager::StopLent(Lent kind) {
    // The list is emptied before its sources become spare, so none of them is in both places.
    for (auto& source : std::exchange(lentAudioSources[kind], {}))
        TakeBack(*source);
}

}
