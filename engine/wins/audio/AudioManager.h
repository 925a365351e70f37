// The sounds and the music of a machine. Nobody else touches them: the engine's parts and the app send signals, and
// this plays what the machine has for them in the mode being shown. What it lacks stays silent.
//
// Every type of sound has a channel of its own. Sounds that overlap get spare sources. Sounds fade by way of mixer
// groups, of which there are a few. Levels are decibels, and all times in definitions milliseconds.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/definition/SlotDefinition.h"
#include "engine/core/signals/Types.h"
#include "runtime/core/Component.h"
#include "runtime/core/Tween.h"
#include "runtime/sound/SoundSource.h"

namespace KVR::SlotEngine::Client {

// Each plays the clip of its own name.
NAMED_ENUM(SoundType, bgmusic, introtune, buttonclick, buttonrelease, reelstop, bigwin, winningtune, coincountup,
           anticipation, wheelspinbegin, wheelspinning, wheelspinend, wheelwin, collapselanding, collapsedropping,
           symbol, symbollanding, expandingreel, pickembuttonselected, pickemprizereveal, pickemprizeawarded,
           pickemsetcomplete, pickemcomplete, flagenabled, respinbgmusic, noises)

class AudioManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    using SettingPtr = std::shared_ptr<SDF::AudioClipSetting>;
    using Settings = std::map<std::string, SettingPtr>; // by the clip's name in lower case
    struct AudioSourceSettings {
        Ref<SoundSource> audioSource;
        SettingPtr audioClipSetting; // none: nothing to play
        RoutineHandle coroutine;     // that fades or times it
    };
    enum class Lent { Symbols, Landings, ExpandingReels, Transformations, GridWins };

    // --- what there is to play (AudioManager.cpp)
    void TakeDefaults(const SDF::GameDefinition& main);
    Settings ReadMode(const SDF::GameDefinition& definition, const std::vector<Asset<SoundClip>>& clips);
    SettingPtr MakeSetting(const std::string& name) const; // for a clip that the definition does not list
    void ShareAmongModes();
    void SetDefaultAudioClipSettings();
    void SetDefaultAudioSources();
    void OnSetSpinMode(const std::string& mode);
    void UseSetting(AudioSourceSettings& channel, const SettingPtr& setting);
    SettingPtr GetAudioClipSettings(const std::string& mode, const std::string& name) const;
    Asset<SoundClip> FindClip(const std::string& name) const; // in the mode being shown
    const std::string& MasterOf(const SettingPtr& setting) const;

    // --- sources (AudioManager.cpp)
    AudioSourceSettings& Channel(SoundType type) { return builtInAudioSources[std::size_t(type)]; }
    SoundSource& GetAudioSource(); // a spare one
    void TakeBack(SoundSource& source);
    void StopLent(Lent kind);

    // --- fades (AudioLevels.cpp)
    bool SetFadingMixerGroup(SoundSource& source);
    void UnSetFadingMixerGroup(SoundSource& source, const SettingPtr& setting);
    void StopFading(AudioSourceSettings& channel);
    Routine FadeMusic(float seconds, float volume, float currentTime, std::string group);
    Routine WaitForDuration(float seconds);
    Routine PlayFadingAudioCoroutine(Ref<SoundSource> source, SettingPtr setting);
    Routine FadeOutAudioCoroutine(Ref<SoundSource> source, SettingPtr setting);
    Routine StopClipAfterDuration(Ref<SoundSource> source, float seconds);
    void OnPlaySoundType(SoundType type);
    void OnFadeOutSoundType(SoundType type);

    // --- levels (AudioLevels.cpp)
    void ListenToLevels();
    void ApplyLevels();
    void OnEnableSoundFX(bool on);
    void OnEnableMusic(bool on);
    void OnPauseAudioManager(bool pause);
    void OnOverrideMusicVolumeWhenNotSpinning(bool on);
    bool CanDuck() const { return soundFXEnabled && musicEnabled && !_isTempMuted && !_musicReturn.IsRunning(); }
    Routine OverrideMusicVolumeWhenNotSpinning();
    void FadeMusicMaster(float from, float to, int milliseconds);
    SoundSource* FindLongestEffect() const;

    // --- signals (AudioSignals.cpp)
    void ListenToSounds();
    template <class S>
    void PlayOn(SoundType type, bool isEffect);
    template <class S>
    void PlayNamedOn(SoundType type);
    void PlayChannel(SoundType type, bool isEffect);
    void OnPlayBGMusic();
    void PlayNoises();
    void EndIntro();
    void OnPlayRespinBGMusic();
    void OnAllGameCompleted();
    void OnFadeOutBGMusic();
    void OnCoinCountUpSound(bool play);
    void OnPlayWheelBeginSound(bool play);
    void OnPlayWheelEndSound(float secondsUntilStop);
    void OnAnticipationSound(bool play, int reelId);
    void PlayOverlapping(SoundType type, Lent kind, const Asset<SoundClip>& clip);
    void PlayLent(Lent kind, const Asset<SoundClip>& clip);
    void OnExpandingReelSound(const std::set<std::string>& paths);
    void OnPlaySymbolSounds(const std::vector<SymbolSoundPlayData>& sounds, float interval);
    Routine PlaySymbolSoundsCoroutine(std::vector<SymbolSoundPlayData> sounds, float interval);
    Asset<SoundClip> ClipOf(const SymbolSoundPlayData& sound) const;
    void StopAllSymbolSounds();
    void OnStopAllSounds();
    void OnPlaySound(const std::string& mode, const std::string& sound, const std::function<void(SoundHandle)>& answer);
    void StartSound(AudioSourceSettings& sound);
    void OnStopSound(SoundHandle handle);
    void OnFadeOutSound(SoundHandle handle);

    std::string musicMasterMixerGroup, soundFXMasterMixerGroup;
    float soundFXMasterFullVolume = 0, musicMasterFullVolume = 0;
    float defaultFadeOutVolume = -40; // where fades start and end
    // Of clips that the definition does not list, as long as it lists none at all.
    bool defaultFadeinOnplay = false, defaultLoop = false;
    int defaultFadeinDuration = 2500, defaultFadeoutDuration = 2500, defaultDuration = 15000;
    bool useDefaultSettings = true;
    // While an effect plays between spins, the music steps back.
    float musicVolumeChangeWhenFX = -10;
    int musicVolumeFadeDurationWhenFX = 1000, musicVolumeFadeDurationWhenNoFX = 500;

    std::string spinMode;
    Settings globalAudioSettings; // of clips that one mode alone has: they play in all
    std::map<std::string, Settings> modeToAudioClipSettings;
    std::vector<std::string> _modes; // in the definition's order

    std::vector<AudioSourceSettings> builtInAudioSources;     // by SoundType
    std::map<int, Ref<SoundSource>> anticipationAudioSources; // by reel
    std::map<Lent, std::vector<Ref<SoundSource>>> lentAudioSources;
    std::vector<Ref<SoundSource>> availableAudioSources;
    std::map<SoundHandle, AudioSourceSettings> guidToAPIAudioSources; // that the app plays
    SoundHandle _lastHandle = 0;
    std::vector<std::string> mixerGroups; // free ones, for fades
    std::set<std::string> activeMixerGroups;

    bool soundFXEnabled = true, musicEnabled = true, _isTempMuted = false;
    bool audioManagerPaused = false; // fades and waits hold too
    bool reelsSpinning = false;
    bool soundFXPlayed = false; // since the music was last set
    bool respinBgPlaying = false;
    bool _returnsInNextMode = false; // the music, which a bonus has faded out at its end
    TweenHandle _introEnd;
    RoutineHandle symbolSoundsCoroutine, overrideMusicVolumeWhenNotSpinningCoroutine, fadeMusicCoroutine, _musicReturn;
};

}
