// Fades, the levels that the app sets, and the music that steps back for effects.
#include "engine/core/signals/API.h"
#include "engine/wins/audio/AudioManager.h"
#include "runtime/core/Log.h"
#include "runtime/sound/Mixer.h"

namespace KVR::SlotEngine::Client {

namespace {

// After something else was heard alone the music returns softly, but at once.
constexpr float MusicReturn = 1.5f, ReturnsFrom = -18; // seconds, decibels

// A missing time counts as zero, and 2500 milliseconds become 2.5 seconds.
float ToSeconds(std::optional<int> milliseconds) {
    return float(milliseconds.value_or(0)) / 1000;
}

// Tests whether a time is given, not its size. A fade of 0 counts too, so a clip whose fades
// SetDefaultAudioClipSettings has set to 0 still goes through PlayFadingAudioCoroutine.
bool Fades(const SDF::AudioClipSetting& setting) {
    return setting.fadein_duration || setting.fadeout_duration;
}

}

// --- groups for fades

bool AudioManager::SetFadingMixerGroup(SoundSource& source) {
    // A source that holds a group keeps it and its present level, so a new fade goes on from there
    // without a jump.
    if (activeMixerGroups.contains(source.Group())) return true;
    if (mixerGroups.empty()) {
        Log::Warning("Ran out of audio mixer groups, cant fade music");
        // The caller then has to play or stop the source without a fade.
        return false;
    }
    auto group = mixerGroups.front();
    mixerGroups.erase(mixerGroups.begin());
    activeMixerGroups.insert(group);
    source.SetGroup(group);
    // A newly taken group may still have the level of its last user, so it starts from the quiet
    // end.
    Mixer::SetLevel(group, defaultFadeOutVolume);
    return true;
}

// Does nothing for a source that holds no fading group, so it can be called for one that never
// faded. Otherwise the group joins the back of the free ones, and the source returns to the master
// that its setting calls for.
void AudioManager::UnSetFadingMixerGroup(SoundSource& source, const SettingPtr& setting) {
    auto group = source.Group();
    if (!activeMixerGroups.erase(group)) return;
    mixerGroups.push_back(group);
    source.SetGroup(MasterOf(setting));
}

void AudioManager::StopFading(AudioSourceSettings& channel) {
    // The routine has to end first: it would go on writing levels to a group that the next sound
    // may already have taken.
    channel.coroutine.Stop();
    UnSetFadingMixerGroup(*channel.audioSource, channel.audioClipSetting);
}

// --- fades and waits

// Resumes a fade that has already come to `currentTime`.
Routine AudioManager::FadeMusic(float seconds, float volume, float currentTime, std::string group) {
    // Only the rest of the time is spread over the rest of the way. With 2 seconds and a
    // currentTime of 0.5, `left` is 1.5, and at 1.25 the level is halfway between `start` and
    // `volume`. The last pass overshoots `seconds` and is clamped to 1, so it lands exactly on
    // `volume`. A fade of 0 seconds takes one pass, and a currentTime beyond `seconds` takes none.
    float start = Mixer::Level(group), left = seconds - currentTime;
    for (float time = currentTime; time <= seconds;) {
        while (audioManagerPaused)
            co_await NextFrame();
        time += Time::Delta();
        Mixer::SetLevel(group, Lerp(start, volume, left > 0 ? Clamp01((time - currentTime) / left) : 1));
        co_await NextFrame();
    }
}

Routine AudioManager::WaitForDuration(float seconds) {
    // What is left below the rounding of the clock counts as over, so it does not cost another
    // frame. Time that passes while the manager is paused is not counted.
    while (seconds > float(Time::Rounding)) {
        co_await NextFrame();
        if (!audioManagerPaused) seconds -= Time::Delta();
    }
}

Routine AudioManager::PlayFadingAudioCoroutine(Ref<SoundSource> source, SettingPtr setting) {
    auto group = source->Group();
    float fadeIn = ToSeconds(setting->fadein_duration);
    float target = setting->muted ? Mixer::Silent : setting->full_volume.value_or(musicMasterFullVolume);
    // A sound that starts without fadein_onplay is put at its target first. The test below then
    // finds nothing to climb, and it starts at full level.
    if (!source->IsPlaying() && !setting->fadein_onplay) Mixer::SetLevel(group, target);
    float level = Mixer::Level(group);
    // The duration ends the sound and not the clip's length, so the clip repeats until the fade
    // out stops it.
    source->SetLoop(true);
    if (fadeIn > 0 && target > level) {
        if (!source->IsPlaying()) source->Play();
        float range = target - defaultFadeOutVolume;
        // Turns the present level into time already spent. With fades from -40 to 0 over 2 seconds
        // and a level of -10, (-10 + 40) / 40 * 2 gives 1.5, so half a second remains. This lets a
        // sound that was fading out turn round where it is.
        co_await FadeMusic(fadeIn, target, range != 0 ? (level - defaultFadeOutVolume) / range * fadeIn : 0, group);
    } else if (!source->IsPlaying()) {
        Mixer::SetLevel(group, target);
        source->Play();
    }
    // A looping sound keeps its group until OnFadeOutSoundType or StopFading ends it.
    if (setting->loop) co_return;
    co_await WaitForDuration(ToSeconds(setting->duration));
    co_await FadeOutAudioCoroutine(source, setting);
}

Routine AudioManager::FadeOutAudioCoroutine(Ref<SoundSource> source, SettingPtr setting) {
    co_await FadeMusic(ToSeconds(setting->fadeout_duration), defaultFadeOutVolume, 0, source->Group());
    // Stops before the group is given back: on its master the source would be heard again at that
    // group's level.
    source->Stop();
    source->SetLoop(false);
    UnSetFadingMixerGroup(*source, setting);
}

Routine AudioManager::StopClipAfterDuration(Ref<SoundSource> source, float seconds) {
    co_await WaitForDuration(seconds);
    source->Stop();
}

void AudioManager::OnPlaySoundType(SoundType type) {
    auto& channel = Channel(type);
    auto setting = channel.audioClipSetting;
    if (!setting) return;
    auto& source = *channel.audioSource;
    // With no free group the sound still plays, only without its fades. Music that is already
    // playing is then left alone, while an effect starts again.
    if (Fades(*setting) && SetFadingMixerGroup(source))
        channel.coroutine = StartRoutine(PlayFadingAudioCoroutine(&source, setting));
    else if (setting->clip_type != SDF::ClipType::MUSIC || !source.IsPlaying())
        source.Play();
}

void AudioManager::OnFadeOutSoundType(SoundType type) {
    auto& channel = Channel(type);
    auto setting = channel.audioClipSetting;
    if (!setting) return;
    auto& source = *channel.audioSource;
    // A sound that OnPlaySoundType started with a fade still holds its group, so it fades from its
    // present level. Without a fade out time or a free group it stops at once.
    if (setting->fadeout_duration && source.IsPlaying() && SetFadingMixerGroup(source))
        channel.coroutine = StartRoutine(FadeOutAudioCoroutine(&source, setting));
    else
        source.Stop();
}

// --- levels

void AudioManager::ListenToLevels() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::EnableSoundFXSignal>(*this, &AudioManager::OnEnableSoundFX);
    hub.AddListener<Project::API::EnableMusicSignal>(*this, &AudioManager::OnEnableMusic);
    hub.AddListener<Project::API::SetSoundFXVolumeSignal>(*this, [this](float volume) {
        soundFXMasterFullVolume = volume;
        ApplyLevels();
    });
    hub.AddListener<Project::API::SetMusicVolumeSignal>(*this, [this](float volume) {
        musicMasterFullVolume = volume;
        ApplyLevels();
    });
    hub.AddListener<Project::API::TempMuteAllAudio>(*this, [this](bool mute) {
        // A repeated signal changes nothing, so it neither cuts off a running return nor starts
        // another.
        if (std::exchange(_isTempMuted, mute) == mute) return;
        ApplyLevels();
        if (mute || !musicEnabled) return;
        // Has to follow ApplyLevels, which stops _musicReturn and sets the full level. With a full
        // level of -5 the music comes back at -23 and climbs for 1.5 seconds. CanDuck is false
        // meanwhile, so the two fades do not fight over the group.
        Mixer::SetLevel(musicMasterMixerGroup, musicMasterFullVolume + ReturnsFrom);
        _musicReturn = StartRoutine(FadeMusic(MusicReturn, musicMasterFullVolume, 0, musicMasterMixerGroup));
    });
    hub.AddListener<Project::API::PauseAudioManagerSignal>(*this, &AudioManager::OnPauseAudioManager);
    hub.AddListener<Project::API::OverrideMusicVolumeWhenNotSpinningSignal>(
        *this, &AudioManager::OnOverrideMusicVolumeWhenNotSpinning);
    hub.AddListener<Project::API::ReelsSpinningSignal>(*this, [this](bool spinning) {
        reelsSpinning = spinning;
        soundFXPlayed = false;
        if (spinning) PlayChannel(SoundType::buttonrelease, false); // the lever, whoever has pulled it
    });
}

void AudioManager::ApplyLevels() {
    // A fade still running would write over the new levels in its next frame. The ducking routine
    // itself goes on and starts from the level set here.
    fadeMusicCoroutine.Stop();
    _musicReturn.Stop();
    bool isHeard = !_isTempMuted;
    Mixer::SetLevel(musicMasterMixerGroup, isHeard && musicEnabled ? musicMasterFullVolume : Mixer::Silent);
    Mixer::SetLevel(soundFXMasterMixerGroup, isHeard && soundFXEnabled ? soundFXMasterFullVolume : Mixer::Silent);
}

void AudioManager::OnEnableSoundFX(bool on) {
    soundFXEnabled = on;
    ApplyLevels();
}

void AudioManager::OnEnableMusic(bool on) {
    musicEnabled = on;
    ApplyLevels();
}

// Ends with everything switched on: the app sends its switches again when it wants something else.
void AudioManager::OnPauseAudioManager(bool pause) {
    audioManagerPaused = pause;
    auto hold = [pause](const Ref<SoundSource>& source) {
        if (!source) return;
        if (pause)
            source->Pause();
        else
            source->Resume();
    };
    for (auto& [handle, sound] : guidToAPIAudioSources)
        hold(sound.audioSource);
    for (auto& channel : builtInAudioSources)
        hold(channel.audioSource);
    for (auto& [reel, source] : anticipationAudioSources)
        hold(source);
    for (auto& source : lentAudioSources[Lent::Symbols])
        hold(source);
    // This also makes CanDuck false during the pause, so the ducking routine waits.
    musicEnabled = soundFXEnabled = !pause;
    ApplyLevels();
}

// --- the music steps back for effects while the reels stand still

void AudioManager::OnOverrideMusicVolumeWhenNotSpinning(bool on) {
    // Ends an earlier routine even when switching on, so that two never fade the music against
    // each other.
    overrideMusicVolumeWhenNotSpinningCoroutine.Stop();
    if (on) {
        overrideMusicVolumeWhenNotSpinningCoroutine = StartRoutine(OverrideMusicVolumeWhenNotSpinning());
        return;
    }
    fadeMusicCoroutine.Stop();
    // The music may have been low when ducking ended. A master that is switched off or muted stays
    // silent.
    if (musicEnabled && !_isTempMuted) Mixer::SetLevel(musicMasterMixerGroup, musicMasterFullVolume);
}

Routine AudioManager::OverrideMusicVolumeWhenNotSpinning() {
    for (;;) {
        while (!CanDuck())
            co_await NextFrame();
        // Read again in each round, so a new master volume counts from the next one. With a full
        // level of 0 and a change of -10, the music moves between 0 and -10.
        float full = musicMasterFullVolume, low = full + musicVolumeChangeWhenFX;
        if (reelsSpinning || !soundFXPlayed) {
            FadeMusicMaster(low, full, musicVolumeFadeDurationWhenNoFX);
            while (CanDuck() && !soundFXPlayed)
                co_await NextFrame();
            // Effects during a spin do not lower the music, so they are forgotten and the next
            // round stays at full level.
            if (reelsSpinning) soundFXPlayed = false;
            continue;
        }
        // Cleared before the wait, so that an effect which starts during it ends the wait and the
        // longest one is looked for again. When none is found, the next round takes the music back
        // up.
        soundFXPlayed = false;
        Ref<SoundSource> effect = FindLongestEffect();
        FadeMusicMaster(full, low, musicVolumeFadeDurationWhenFX);
        while (CanDuck() && !reelsSpinning && !soundFXPlayed && effect && (effect->IsPlaying() || audioManagerPaused))
            co_await NextFrame();
    }
}

// Goes on from where a fade between these levels would now be.
void AudioManager::FadeMusicMaster(float from, float to, int milliseconds) {
    fadeMusicCoroutine.Stop();
    if (milliseconds <= 0) return Mixer::SetLevel(musicMasterMixerGroup, to);
    float seconds = float(milliseconds) / 1000;
    // With a fade from 0 to -10 in 1 second and a level of -4, 0.4 seconds count as done and 0.6
    // remain. Equal levels would divide by zero, so they start at 0.
    float reached = from != to ? (Mixer::Level(musicMasterMixerGroup) - from) / (to - from) * seconds : 0;
    fadeMusicCoroutine = StartRoutine(FadeMusic(seconds, to, reached, musicMasterMixerGroup));
}

SoundSource* AudioManager::FindLongestEffect() const {
    SoundSource* longest = nullptr;
    float most = 0;
    auto compare = [&](const Ref<SoundSource>& source, const SettingPtr& setting) {
        if (!source || !source->IsPlaying() || !source->Clip()) return;
        if (setting && setting->clip_type != SDF::ClipType::SOUNDFX) return;
        // Compares what is still to be heard, not whole lengths: a 5 second clip at 4 seconds
        // loses to a 2 second clip that has just begun.
        float left = source->Clip()->Length() - source->Position();
        if (left > most) most = left, longest = source.Get();
    };
    for (std::size_t type = 0; type < builtInAudioSources.size(); ++type)
        if (SoundType(type) != SoundType::noises) // which go on for long, and quietly
            compare(builtInAudioSources[type].audioSource, builtInAudioSources[type].audioClipSetting);
    if (auto lent = lentAudioSources.find(Lent::Symbols); lent != lentAudioSources.end())
        for (auto& source : lent->second)
            compare(source, nullptr);
    for (auto& [handle, sound] : guidToAPIAudioSources)
        compare(sound.audioSource, sound.audioClipSetting);
    return longest;
}

}
