/*
 * Plays music on one main channel and effects on a pool of sources that grows on demand. Direct
 * calls and bus events end in the same methods and so follow the same rules. View() makes the view
 * on its first call; Initialize then builds the spin music on it, ties the mixer to the player's
 * settings, subscribes to the bus and keeps the sources muted for a moment.
 */
#include "app/ui/audio/MainAudioManager.h"

#include "app/core/events/EventsManager.h"
#include "app/core/start/Services.h"
#include "app/ui/audio/SpinMusic.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Random.h"
#include "runtime/sound/Mixer.h"

namespace App {

REGISTER_SERVICE(App, MainAudioManager, IAudioManager)

namespace {

// SilenceMusic returns to this level, whatever volume the track was requested at.
constexpr float MainMusicVolume = 0.75f;
constexpr float SilenceTime = 0.3f;
constexpr double QuietStart = 0.15; // seconds in which the settings take hold

}

void MainAudioManager::Initialize() {
    _spinMusic = MakeOwner<SpinMusic>(View(), *_config);
    FollowSettings();
    SubscribeToRequests();
    StartRoutine(*this, StartQuietly());
}

// Services that start before this one may sound too.
AudioView& MainAudioManager::View() {
    if (_view) return *_view;
    _view.Create(*this, "Views/AudioView");
    // Collected once, at creation; SetMuted and PausePlayingSounds go through this list.
    for (SoundSource* source : _view->Object().GetAllInChildren<SoundSource>())
        _view->AudioSources.push_back(source);
    return *_view;
}

void MainAudioManager::FollowSettings() {
    auto follow = [this](const Property<bool>& isOn, std::string_view group) {
        // Acts on the mixer group and not on the sources, so switching a setting off stops no
        // clip.
        isOn.Subscribe(*this, [group](bool on) { Mixer::SetLevel(group, on ? 0 : Mixer::Silent); });
    };
    follow(_userSettingsDataManager->EffectsEnabled, AudioConstants::EffectsVolume);
    follow(_userSettingsDataManager->MusicEnabled, AudioConstants::MusicVolume);
}

void MainAudioManager::SubscribeToRequests() {
    EventsManager& bus = EventsManager::Instance();
    bus.Subscribe(AudioConstants::PlayAudioEvent, *this, &MainAudioManager::PlayAudioEffect);
    bus.Subscribe(AudioConstants::StopSoundEffect, *this, &MainAudioManager::StopSound);
    bus.Subscribe(AudioConstants::StopMusic, *this, &MainAudioManager::StopMusicSource);
    bus.Subscribe(AudioConstants::StopLobbySound, *this, &MainAudioManager::StopLobbySound);
    bus.Subscribe(AudioConstants::PlayGenericClick, *this, &MainAudioManager::PlayGenericClickOnShot);
    bus.Subscribe(AudioConstants::PlayWelcome, *this, &MainAudioManager::PlayWelcome);
}

Routine MainAudioManager::StartQuietly() {
    SetMuted(true);
    co_await EndOfFrame();
    co_await Seconds(QuietStart);
    SetMuted(false);
}

void MainAudioManager::SetMuted(bool muted) {
    for (auto& source : View().AudioSources)
        source->SetMuted(muted);
}

// --- music

void MainAudioManager::SilenceMusic(bool silence) {
    if (silence)
        View().MainMusic->FadeOut(SilenceTime, false);
    else
        View().MainMusic->SetVolume(MainMusicVolume, SilenceTime);
}

void MainAudioManager::StopMusicSource() {
    View().MainMusic->MusicSource->Stop();
}

void MainAudioManager::SetLobbyReady() {
    // Null until Initialize has run.
    if (_spinMusic) _spinMusic->FadeOutAll();
}

void MainAudioManager::StopLobbySound() {
    View().UserSpinMusic->MusicSource->Stop();
    StopAllSoundEffects();
}

// --- sounds

void MainAudioManager::PlayAudioEffect(const AudioRequestPayload& request) {
    if (request.Type == AudioRequestPayload::AudioType::Music) {
        // Leaving before Cancel means that a request without a clip touches neither the current
        // track nor its fade.
        if (!request.Clip) return;
        MusicInstance& music = *View().MainMusic;
        music.Cancel(); // a fade of the track before
        music.MusicSource->SetVolume(request.VolumeMultiplyer);
        return music.Play(request.Clip, request.Loop);
    }
    // Comes before the clip is checked, so a request without one can still silence the effects,
    // and before a source is chosen, so the new sound is not stopped with the rest.
    if (request.SilenceOthers) StopAllSoundEffects();
    if (!request.Clip) return;
    SoundSource& source = FreeEffectSource();
    source.SetClip(request.Clip);
    source.SetLoop(request.Loop);
    source.SetVolume(request.VolumeMultiplyer);
    source.Play();
}

void MainAudioManager::PlayOneShot(const Asset<SoundClip>& clip, float volume) {
    if (!clip || !IsFirstInFrame(clip)) return;
    SoundSource& source = FreeEffectSource();
    source.SetClip(nullptr); // nothing of what it played last counts for this one
    // A reused source may still carry the volume of an earlier effect; a one-shot brings its own.
    source.SetVolume(1);
    source.PlayOneShot(clip, volume);
}

// Several things that happen at once sound as one: the same clip on top of itself is only louder.
bool MainAudioManager::IsFirstInFrame(const Asset<SoundClip>& clip) {
    // The exchange stores the current frame and returns the one before. If _frame was 41 in frame
    // 42, the list is cleared; further calls in frame 42 find 42 and keep it.
    if (std::exchange(_frame, Time::FrameCount()) != Time::FrameCount()) _startedInFrame.clear();
    // Only the clip counts: a second request in the same frame is dropped even if its volume
    // differs.
    if (std::ranges::count(_startedInFrame, clip.get()) > 0) return false;
    _startedInFrame.push_back(clip.get());
    return true;
}

void MainAudioManager::PlayGenericClickOnShot() {
    PlayOneShot(View().ButtonClickGeneric, 1);
}

void MainAudioManager::PlayWelcome() {
    const auto& tracks = View().WelcomeTracks;
    // With three tracks the bounds are 0 and 2. An empty list would make the upper one -1, hence
    // the check.
    if (!tracks.empty()) PlayOneShot(tracks[std::size_t(Random::Shared().Whole(0, std::ssize(tracks) - 1))], 1);
}

void MainAudioManager::PausePlayingSounds(bool pause) {
    for (auto& source : View().AudioSources)
        if (!pause)
            source->Resume();
        else if (source->IsPlaying())
            source->Pause();
}

void MainAudioManager::StopSound(const Asset<SoundClip>& clip) {
    // PlayOneShot leaves its sources without a clip, so a null clip would match all of those if it
    // were not ruled out. For the same reason one-shots are not found here.
    for (auto& source : View().EffectsAudioSources)
        if (clip && source->Clip() == clip) source->Stop();
}

void MainAudioManager::StopAllSoundEffects() {
    for (auto& source : View().EffectsAudioSources)
        source->Stop();
}

// Returns a source that still has the clip, loop and volume of its last use, so callers set what
// they depend on. Sources are added but never removed.
SoundSource& MainAudioManager::FreeEffectSource() {
    auto& sources = View().EffectsAudioSources;
    for (auto& source : sources) {
        if (source->IsPlaying()) continue;
        source->Stop(); // a paused one would go on where it was
        return *source;
    }
    SceneObject& object = SceneObject::Create(fmt::format("Audio - Effects {}", sources.size()), &View().Object());
    SoundSource& source = object.Add<SoundSource>();
    // Puts the new source under the level that FollowSettings switches for effects.
    source.SetGroup(AudioConstants::EffectsVolume);
    // The scene object holds the source itself, so growth of this list leaves references handed
    // out earlier valid.
    sources.push_back(&source);
    return source;
}

}
