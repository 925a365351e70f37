/*
 * Keeps the sounds of one component: at most one of its clip, and any number of one-shots. Playing
 * only creates a Voice and registers with the SoundSystem, which then calls Follow each frame to
 * pass on settings and start new voices, and ForgetEnded to drop finished ones. Voices that are
 * cut short go to the system to fade out.
 */
#include "runtime/sound/SoundSource.h"

#include "runtime/core/Clock.h"
#include "runtime/sound/SoundSystem.h"
#include "runtime/sound/Voice.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

EXPOSE(SoundSource, Component, _clip, _loop, _mute, _volume, _pitch, _group, _playOnStart, Play, Stop, Pause, Resume)

SoundSource::SoundSource() = default;
SoundSource::~SoundSource() = default;

void SoundSource::OnEnable() {
    if (_playOnStart) Play();
}

void SoundSource::SetClip(Asset<SoundClip> clip) {
    // Setting the same clip again leaves it playing and keeps the start position.
    if (clip == _clip) return;
    _clip = std::move(clip);
    _startPosition = 0;
    EndSounds(false);
}

void SoundSource::Play() {
    if (_isPaused && ClipSound()) return Resume();
    // The start position is used up by one Play; the next one begins at 0 unless it is set again.
    float position = std::exchange(_startPosition, 0.0f);
    EndSounds(false);
    _isPaused = false;
    if (_clip) StartSound(_clip, 1, position, false);
}

void SoundSource::PlayDelayed(float seconds) {
    EndSounds(false);
    _isPaused = false;
    if (!_clip || !IsActiveAndEnabled()) return;
    _isDelayed = true;
    _delay = seconds;
    // The delay is counted down in Follow, so the source has to be registered although it has no
    // voice yet.
    SoundSystem::Get().Follow(*this);
}

void SoundSource::PlayOneShot(const Asset<SoundClip>& clip, float volume) {
    if (clip) StartSound(clip, volume, 0, true);
}

void SoundSource::StartSound(Asset<SoundClip> clip, float volume, float position, bool isOneShot) {
    if (!IsActiveAndEnabled()) return;
    SoundSystem& system = SoundSystem::Get();
    if (!system.IsOpen()) return;
    // The voice takes its copy of the clip before the next line moves it away. It stays silent
    // until Follow has set its gain and pitch and starts it.
    auto voice = std::make_unique<Voice>(clip, _loop && !isOneShot, position);
    _sounds.push_back({std::move(voice), std::move(clip), volume, isOneShot});
    system.Follow(*this);
}

void SoundSource::Stop() {
    EndSounds(true);
    _isPaused = false;
    _startPosition = 0;
}

void SoundSource::EndSounds(bool oneShotsToo) {
    // Also cancels a pending delay. When Follow calls Play at the end of a delay, this keeps the
    // delay from firing again.
    _isDelayed = false;
    std::erase_if(_sounds, [&](Sounding& sound) {
        if (sound.isOneShot && !oneShotsToo) return false;
        SoundSystem::Get().FadeOut(std::move(sound.voice));
        return true;
    });
}

void SoundSource::Pause() {
    if (_isPaused || !HasSounds()) return;
    _isPaused = true;
    for (Sounding& sound : _sounds) {
        // The position must be read before the voice is handed over. The entry stays in the list,
        // so that Resume can make a new voice from it.
        sound.pausedAt = sound.voice->Position();
        SoundSystem::Get().FadeOut(std::move(sound.voice));
    }
}

void SoundSource::Resume() {
    if (!std::exchange(_isPaused, false)) return;
    for (Sounding& sound : _sounds)
        sound.voice = std::make_unique<Voice>(sound.clip, _loop && !sound.isOneShot, sound.pausedAt);
}

const SoundSource::Sounding* SoundSource::ClipSound() const {
    // Play ends the former clip sound before it starts another, so the first match is the only
    // one.
    for (const Sounding& sound : _sounds)
        if (!sound.isOneShot) return &sound;
    return nullptr;
}

bool SoundSource::IsPlaying() const {
    return HasSounds() && !_isPaused;
}

float SoundSource::Position() const {
    const Sounding* sound = ClipSound();
    if (!sound) return _startPosition;
    return sound->voice ? sound->voice->Position() : sound->pausedAt;
}

void SoundSource::SetPosition(float seconds) {
    auto* sound = const_cast<Sounding*>(ClipSound());
    if (!sound)
        _startPosition = std::max(seconds, 0.0f);
    else if (sound->voice)
        sound->voice->Seek(seconds);
    else
        sound->pausedAt = seconds;
}

void SoundSource::Follow() {
    if (_isPaused) return;
    // Comes before the loop, so that a clip whose delay has just run out gets its settings and
    // starts in the same frame.
    if (_isDelayed && (_delay -= Time::RealDelta()) <= 0) Play();
    // Muting only sets the gain to 0; the voice keeps running and its position moves on.
    float gain = _mute ? 0 : _volume * SoundSystem::Get().GainOf(_group);
    for (Sounding& sound : _sounds) {
        sound.voice->SetGain(gain * sound.volume);
        sound.voice->SetPitch(_pitch);
        if (!sound.isOneShot) sound.voice->SetLoop(_loop);
        sound.voice->Start();
    }
}

void SoundSource::ForgetEnded() {
    if (_isPaused) return;
    for (Sounding& sound : _sounds)
        sound.voice->Update();
    std::erase_if(_sounds, [](const Sounding& sound) { return sound.voice->HasEnded(); });
}

}
