// What is heard for each of the engine's and the app's signals.
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/UI.h"
#include "engine/wins/audio/AudioManager.h"
#include "engine/wins/audio/LowerCase.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr float IntroFade = 4; // seconds

}

void AudioManager::ListenToSounds() {
    namespace Audio = Project::Audio;
    namespace API = Project::API;
    PlayOn<Project::UI::LevelLoadedSignal>(SoundType::introtune, true);
    SignalHub::Global().AddListener<Project::UI::LevelLoadedSignal>(*this, &AudioManager::PlayNoises);
    PlayOn<Audio::BigWinSignal>(SoundType::bigwin, true);
    PlayOn<Audio::ButtonSoundDownSignal>(SoundType::buttonclick, false);
    PlayOn<Audio::ButtonSoundUpSignal>(SoundType::buttonrelease, false);
    PlayOn<Audio::ReelEndSoundSignal>(SoundType::reelstop, false);
    PlayOn<Audio::CollapseLandingSoundSignal>(SoundType::collapselanding, false);
    PlayOn<Audio::CollapseDroppingSoundSignal>(SoundType::collapsedropping, false);
    PlayOn<Audio::WinningTuneSoundSignal>(SoundType::winningtune, true);
    PlayOn<Audio::PikemMouseUpSoundSignal>(SoundType::pickembuttonselected, true);
    PlayOn<Audio::PickemPrizeRevealedSoundSignal>(SoundType::pickemprizereveal, true);
    PlayOn<Audio::PickemCompleteSoundSignal>(SoundType::pickemcomplete, true);
    PlayNamedOn<Audio::PickemPrizeAwardedSoundSignal>(SoundType::pickemprizeawarded);
    PlayNamedOn<Audio::PickemSetCompleteSoundSignal>(SoundType::pickemsetcomplete);
    PlayNamedOn<Audio::FlagEnabledSoundSignal>(SoundType::flagenabled);

    auto& hub = SignalHub::Global();
    hub.AddListener<Audio::BackgroundMusicSignal>(*this, &AudioManager::OnPlayBGMusic);
    hub.AddListener<Audio::RespinBackgroundMusicSignal>(*this, &AudioManager::OnPlayRespinBGMusic);
    hub.AddListener<Audio::FadeOutBackgroundMusicSignal>(*this, &AudioManager::OnFadeOutBGMusic);
    hub.AddListener<API::AllGamesCompleteSignal>(*this, &AudioManager::OnAllGameCompleted);
    hub.AddListener<Audio::CoinCountupSoundSignal>(*this, &AudioManager::OnCoinCountUpSound);
    hub.AddListener<Audio::WheelBeginSoundSignal>(*this, &AudioManager::OnPlayWheelBeginSound);
    hub.AddListener<Audio::WheelEndSoundSignal>(*this, &AudioManager::OnPlayWheelEndSound);
    hub.AddListener<Audio::WheelWinAnimationSoundSignal>(*this, [this] {
        auto& source = *Channel(SoundType::wheelwin).audioSource;
        if (!source.Clip()) return;
        soundFXPlayed = true;
        source.PlayOneShot(source.Clip());
    });
    hub.AddListener<Audio::AnticipationSoundSignal>(*this, &AudioManager::OnAnticipationSound);
    hub.AddListener<Audio::SymbolsLandingSoundSignal>(*this, [this](const std::string& name) {
        PlayOverlapping(SoundType::symbollanding, Lent::Landings, FindClip(LowerCase(name)));
    });
    hub.AddListener<Audio::ExpandingReelSoundSignal>(*this, &AudioManager::OnExpandingReelSound);
    hub.AddListener<Audio::SymbolTransformationSoundSignal>(*this, [this](const std::string& name) {
        if (!GetAudioClipSettings(spinMode, LowerCase(name))) return Log::Error("Missing transformation sound");
        PlayLent(Lent::Transformations, FindClip(LowerCase(name)));
    });
    hub.AddListener<Audio::GridWinSoundSignal>(*this, [this](const Asset<SoundClip>& clip) {
        if (!clip && !GetAudioClipSettings(spinMode, "gridwin")) return Log::Error("Missing grid win sound");
        PlayLent(Lent::GridWins, clip ? clip : FindClip("gridwin"));
    });
    hub.AddListener<Audio::SymbolSoundsSignal>(*this, &AudioManager::OnPlaySymbolSounds);
    hub.AddListener<Audio::StopSymbolSoundsSignal>(*this, [this] {
        // The routine goes first, since its next step would otherwise start another symbol sound
        // after the others were stopped.
        symbolSoundsCoroutine.Stop();
        StopAllSymbolSounds();
    });
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &AudioManager::OnStopAllSounds);
    hub.AddListener<API::LevelExitedSignal>(*this, &AudioManager::OnStopAllSounds);
    hub.AddListener<API::PlaySound>(*this, &AudioManager::OnPlaySound);
    hub.AddListener<API::StopSound>(*this, &AudioManager::OnStopSound);
    hub.AddListener<API::FadeOutSound>(*this, &AudioManager::OnFadeOutSound);
}

// --- effects on their own channels

template <class S>
void AudioManager::PlayOn(SoundType type, bool isEffect) {
    SignalHub::Global().AddListener<S>(*this, [this, type, isEffect] { PlayChannel(type, isEffect); });
}

// The clip that the signal names, exactly as it is written.
template <class S>
void AudioManager::PlayNamedOn(SoundType type) {
    SignalHub::Global().AddListener<S>(*this, [this, type](const std::string& name) {
        auto clip = FindClip(name);
        if (!clip) return;
        Channel(type).audioSource->SetClip(clip);
        PlayChannel(type, true);
    });
}

// An effect makes the music step back.
void AudioManager::PlayChannel(SoundType type, bool isEffect) {
    auto& source = *Channel(type).audioSource;
    // A channel without a clip leaves soundFXPlayed alone, so the music does not step back for a
    // sound that nobody hears.
    if (!source.Clip()) return;
    if (isEffect) soundFXPlayed = true;
    source.Play();
}

void AudioManager::OnCoinCountUpSound(bool play) {
    auto& source = *Channel(SoundType::coincountup).audioSource;
    source.SetLoop(true);
    if (play)
        PlayChannel(SoundType::coincountup, true);
    else
        source.Stop();
}

void AudioManager::OnAnticipationSound(bool play, int reelId) {
    // Each reel has a source of its own, so several can sound at once and each is stopped by its
    // reelId. Indexing the map makes an empty entry for a new reel, which the next line fills.
    auto& source = anticipationAudioSources[reelId];
    if (!source) source = &Object().Add<SoundSource>();
    auto& channel = *Channel(SoundType::anticipation).audioSource;
    source->SetGroup(channel.Group());
    source->SetClip(channel.Clip());
    if (play)
        source->Play();
    else
        source->Stop();
}

// --- music

// Until the first spin a machine sounds like its place, below its tune and after it.
void AudioManager::PlayNoises() {
    Channel(SoundType::noises).audioSource->SetLoop(true);
    PlayChannel(SoundType::noises, false);
}

void AudioManager::EndIntro() {
    auto& tune = *Channel(SoundType::introtune).audioSource;
    auto& noises = *Channel(SoundType::noises).audioSource;
    // A fade that is running is left to finish, so repeated requests for music do not start it
    // again from full volume. With both sources silent there is nothing to fade.
    if (_introEnd.IsRunning() || (!tune.IsPlaying() && !noises.IsPlaying())) return;
    // The lambdas run after this method has returned. They reach the channels' own sources through
    // the references, so those sources must live as long as the fade.
    _introEnd = Tween::Value(*this, 1, 0, IntroFade, [&](float volume) {
        tune.SetVolume(volume);
        noises.SetVolume(volume);
    });
    _introEnd.OnComplete([&] {
        for (auto* source : {&tune, &noises}) {
            // Stopped before the volume goes back to 1, or the fade would end in a burst at full
            // volume. The volume has to go back, because the next level plays through these
            // sources again.
            source->Stop();
            source->SetVolume(1);
        }
    });
}

void AudioManager::OnPlayBGMusic() {
    // While respin music plays, requests for the ordinary music are dropped, not kept for later.
    // OnAllGameCompleted or OnStopAllSounds clears the flag.
    if (respinBgPlaying) return;
    _returnsInNextMode = false;
    EndIntro();
    Channel(SoundType::respinbgmusic).audioSource->Stop();
    Channel(SoundType::bgmusic).coroutine.Stop();
    OnPlaySoundType(SoundType::bgmusic);
}

void AudioManager::OnPlayRespinBGMusic() {
    auto& channel = Channel(SoundType::respinbgmusic);
    // A machine without respin music keeps to the ordinary one. respinBgPlaying is not set then,
    // so later calls of OnPlayBGMusic still get through.
    if (!channel.audioClipSetting) return OnPlayBGMusic();
    channel.coroutine.Stop();
    Channel(SoundType::bgmusic).audioSource->Stop();
    OnPlaySoundType(SoundType::respinbgmusic);
    respinBgPlaying = true;
}

void AudioManager::OnAllGameCompleted() {
    if (std::exchange(respinBgPlaying, false)) Channel(SoundType::respinbgmusic).audioSource->Stop();
}

void AudioManager::OnFadeOutBGMusic() {
    // Has to be read before the fade begins, as it records whether the music was playing when the
    // fade was asked for.
    _returnsInNextMode = Channel(SoundType::bgmusic).audioSource->IsPlaying();
    Channel(SoundType::bgmusic).coroutine.Stop();
    OnFadeOutSoundType(SoundType::bgmusic);
}

// --- the wheel: its last sound ends when it stands still

void AudioManager::OnPlayWheelBeginSound(bool play) {
    // True starts the first sound of the wheel. False does not mean silence: it ends that sound
    // and lets the spinning sound loop until OnPlayWheelEndSound.
    if (play) return PlayChannel(SoundType::wheelspinbegin, true);
    Channel(SoundType::wheelspinbegin).audioSource->Stop();
    Channel(SoundType::wheelspinning).audioSource->SetLoop(true);
    PlayChannel(SoundType::wheelspinning, true);
}

void AudioManager::OnPlayWheelEndSound(float secondsUntilStop) {
    auto& end = *Channel(SoundType::wheelspinend).audioSource;
    auto& spinning = Channel(SoundType::wheelspinning);
    if (!end.Clip()) return Log::Error("Missing wheelspinend audioSource");
    soundFXPlayed = true;
    // The end clip is placed so that its last moment falls on the stop. With a clip of 3 seconds
    // and 5 left, gap is 2: the spinning sound goes on for 2 seconds, and then the end clip
    // starts. With 2 seconds left, gap is -1 and the clip starts at once from position 1, which
    // leaves 2 seconds of it.
    float length = end.Clip()->Length(), gap = secondsUntilStop - length;
    end.SetLoop(false);
    if (gap > 0) {
        spinning.coroutine = StartRoutine(StopClipAfterDuration(spinning.audioSource, gap));
        return end.PlayDelayed(gap);
    }
    spinning.audioSource->Stop();
    end.Stop();
    end.SetPosition(length - secondsUntilStop);
    end.Play();
}

// --- sounds that overlap

void AudioManager::PlayOverlapping(SoundType type, Lent kind, const Asset<SoundClip>& clip) {
    if (!clip) return;
    auto& channel = *Channel(type).audioSource;
    soundFXPlayed = true;
    // A new clip on a channel that still sounds would cut it off, so a borrowed source takes the
    // clip and the channel's group. Of three landings at the same moment the first uses the free
    // channel and the other two borrow. The borrowed ones are listed by kind, so that StopLent can
    // end one kind and leave the others.
    if (channel.IsPlaying()) {
        auto& source = GetAudioSource();
        source.SetGroup(channel.Group());
        lentAudioSources[kind].push_back(&source);
        source.SetClip(clip);
        source.Play();
    } else {
        channel.SetClip(clip);
        channel.Play();
    }
}

void AudioManager::PlayLent(Lent kind, const Asset<SoundClip>& clip) {
    if (!clip) return;
    auto& source = GetAudioSource();
    source.SetGroup(soundFXMasterMixerGroup);
    lentAudioSources[kind].push_back(&source);
    source.SetClip(clip);
    source.Play();
}

// "wild_big_gold" is also heard as "wild_big" or "wild", unless it says what the symbol does.
void AudioManager::OnExpandingReelSound(const std::set<std::string>& paths) {
    for (auto& path : paths) {
        auto name = LowerCase(path);
        auto clip = FindClip(name);
        bool isExact = name.ends_with("_expanding") || name.ends_with("_exploding") || name.ends_with("_random");
        // Each turn cuts at the last underscore, so the loop ends when a clip is found or no
        // underscore is left. The clip can then still be empty, which PlayOverlapping ignores.
        while (!clip && !isExact && name.find('_') != std::string::npos) {
            name.resize(name.rfind('_'));
            clip = FindClip(name);
        }
        PlayOverlapping(SoundType::expandingreel, Lent::ExpandingReels, clip);
    }
}

void AudioManager::OnPlaySymbolSounds(const std::vector<SymbolSoundPlayData>& sounds, float interval) {
    symbolSoundsCoroutine.Stop();
    symbolSoundsCoroutine = StartRoutine(PlaySymbolSoundsCoroutine(sounds, interval));
}

// The list is taken by value because the routine reads it again after each wait, when the caller's
// list may be gone. The interval counts from start to start: with three sounds and 0.5 seconds
// they begin at 0, 0.5 and 1, and at 1.5 whatever still sounds is stopped. A sound without a clip
// keeps its place in time.
Routine AudioManager::PlaySymbolSoundsCoroutine(std::vector<SymbolSoundPlayData> sounds, float interval) {
    for (auto& sound : sounds) {
        PlayOverlapping(SoundType::symbol, Lent::Symbols, ClipOf(sound));
        co_await WaitForDuration(interval);
    }
    StopAllSymbolSounds();
}

// For a grid win of "Wild" the order is wild_gridwin, gridwin, wild. An empty path leaves only
// gridwin, and nothing at all when it is not a grid win.
Asset<SoundClip> AudioManager::ClipOf(const SymbolSoundPlayData& sound) const {
    auto name = LowerCase(sound.Path);
    if (sound.IsGridWin) {
        if (auto clip = name.empty() ? nullptr : FindClip(name + "_gridwin")) return clip;
        if (auto clip = FindClip("gridwin")) return clip;
    }
    return name.empty() ? nullptr : FindClip(name);
}

void AudioManager::StopAllSymbolSounds() {
    Channel(SoundType::symbol).audioSource->Stop();
    StopLent(Lent::Symbols);
}

// The player leaves the machine.
void AudioManager::OnStopAllSounds() {
    // The fade's completion handler is what sets the volumes back to 1, so the fade is completed
    // here; one that is merely stopped would leave the tune and the noises quiet.
    _introEnd.Complete();
    symbolSoundsCoroutine.Stop();
    // Goes over a copy, because OnStopSound takes the entry out of the map and would break the
    // iteration.
    for (auto& [handle, sound] : std::map(guidToAPIAudioSources))
        OnStopSound(handle);
    for (auto& channel : builtInAudioSources) {
        StopFading(channel);
        channel.audioSource->Stop();
    }
    for (auto& [reel, source] : std::exchange(anticipationAudioSources, {}))
        if (source) TakeBack(*source);
    for (auto kind : {Lent::Symbols, Lent::Landings, Lent::ExpandingReels, Lent::Transformations, Lent::GridWins})
        StopLent(kind);
    // A respinBgPlaying left true would make OnPlayBGMusic refuse the music of the next machine.
    respinBgPlaying = _returnsInNextMode = false;
    overrideMusicVolumeWhenNotSpinningCoroutine.Stop();
    fadeMusicCoroutine.Stop();
}

// --- sounds that the app plays and stops

void AudioManager::OnPlaySound(const std::string& mode, const std::string& name,
                               const std::function<void(SoundHandle)>& answer) {
    // A handle is given out even when the mode or the name is unknown. OnStopSound and
    // OnFadeOutSound ignore such a handle, as no entry has it.
    SoundHandle handle = ++_lastHandle;
    auto settings = modeToAudioClipSettings.find(mode);
    if (settings != modeToAudioClipSettings.end())
        if (auto setting = settings->second.find(LowerCase(name)); setting != settings->second.end()) {
            auto& source = GetAudioSource();
            // Entered in the map before it starts, because StartSound keeps the routine in this
            // entry, where stopping and fading look for it.
            auto& sound = guidToAPIAudioSources[handle] = {&source, setting->second, {}};
            source.SetClip(setting->second->audioClip);
            StartSound(sound);
        }
    if (answer) answer(handle);
}

void AudioManager::StartSound(AudioSourceSettings& sound) {
    auto& source = *sound.audioSource;
    auto& setting = sound.audioClipSetting;
    source.SetGroup(MasterOf(setting));
    bool isMusic = setting->clip_type == SDF::ClipType::MUSIC;
    if (!isMusic) soundFXPlayed = true;
    // The mixer group for fading is asked for last, so it is requested only for music that has a
    // fade. If that fails, the music plays at once without one.
    if (isMusic && (setting->fadein_duration || setting->fadeout_duration) && SetFadingMixerGroup(source))
        sound.coroutine = StartRoutine(PlayFadingAudioCoroutine(&source, setting));
    else
        source.Play();
}

void AudioManager::OnStopSound(SoundHandle handle) {
    auto found = guidToAPIAudioSources.extract(handle);
    if (!found) return;
    // The entry is already out of the map, so a second stop finds nothing. Fading ends before the
    // source is given back, or its routine would go on working with a source that no longer
    // belongs to this sound.
    StopFading(found.mapped());
    TakeBack(*found.mapped().audioSource);
}

void AudioManager::OnFadeOutSound(SoundHandle handle) {
    auto found = guidToAPIAudioSources.find(handle);
    if (found == guidToAPIAudioSources.end()) return;
    auto& sound = found->second;
    sound.coroutine.Stop();
    // A sound fades only if it has a fade-out time and plays in one of the active mixer groups;
    // otherwise it stops at once. The entry stays in the map during the fade, so OnStopSound can
    // still cut it short.
    if (sound.audioClipSetting->fadeout_duration && activeMixerGroups.contains(sound.audioSource->Group()))
        sound.coroutine = StartRoutine(FadeOutAudioCoroutine(sound.audioSource, sound.audioClipSetting));
    else
        OnStopSound(handle);
}

}
