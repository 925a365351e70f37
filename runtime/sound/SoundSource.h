// Plays one sound with its settings, and one-shots that overlap.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/sound/SoundClip.h"

namespace Runtime {

// Hiding or disabling it stops its sounds; `playOnStart` plays its clip at each activation.
class SoundSource : public Component {
public:
    const Asset<SoundClip>& Clip() const { return _clip; }
    void SetClip(Asset<SoundClip> clip); // another one than before stops the old one
    bool IsLooping() const { return _loop; }
    void SetLoop(bool loop);
    float Volume() const { return _volume; } // 0 to 1
    void SetVolume(float volume);
    bool IsMuted() const { return _mute; } // plays on, unheard
    void SetMuted(bool muted);
    float Pitch() const { return _pitch; }
    void SetPitch(float pitch);
    const std::string& Group() const { return _group; } // of the Mixer; "" for none
    void SetGroup(std::string_view group);

    void Play(); // from the start position; a paused one goes on
    void PlayDelayed(float seconds);
    void PlayOneShot(const Asset<SoundClip>& clip, float volume = 1);
    void Stop(); // its one-shots too
    void Pause();
    void Resume(); // nothing happens unless it is paused

    bool IsPlaying() const;          // its clip (waiting for a delayed start too) or a one-shot; not while paused
    float Position() const;          // seconds into the clip
    void SetPosition(float seconds); // also before it plays: where the next Play starts

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    friend struct Exposed_SoundSource;
    friend class SoundSystem;
    Asset<SoundClip> _clip;
    bool _loop = false, _mute = false, _playOnStart = false;
    float _volume = 1, _pitch = 1;
    std::string _group;
    float _startPosition = 0;
};

}
