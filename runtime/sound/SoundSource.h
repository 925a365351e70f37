// Plays one sound with its settings, and one-shots that overlap.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/sound/SoundClip.h"

namespace Runtime {

class Voice;

// Hiding or disabling it stops its sounds, and hidden ones play nothing. With `playOnStart` its clip plays at each
// activation.
class SoundSource : public Component {
public:
    SoundSource();
    ~SoundSource() override;

    const Asset<SoundClip>& Clip() const { return _clip; }
    void SetClip(Asset<SoundClip> clip); // another one than before stops the old one
    bool IsLooping() const { return _loop; }
    void SetLoop(bool loop) { _loop = loop; }
    float Volume() const { return _volume; } // 0 to 1
    void SetVolume(float volume) { _volume = Clamp01(volume); }
    bool IsMuted() const { return _mute; } // plays on, unheard
    void SetMuted(bool muted) { _mute = muted; }
    const std::string& Group() const { return _group; } // of the Mixer; "" for none
    void SetGroup(std::string_view group) { _group = group; }

    void Play(); // from the start position; a paused one goes on
    void PlayDelayed(float seconds);
    void PlayOneShot(const Asset<SoundClip>& clip, float volume = 1);
    void Stop(); // its one-shots too
    void Pause();
    void Resume(); // nothing happens unless it is paused

    bool IsPlaying() const;          // its clip, also before a delayed start, or a one-shot; not while paused
    float Position() const;          // seconds into the clip
    void SetPosition(float seconds); // of what plays; otherwise the next Play starts there

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }

private:
    friend class SoundSystem;

    struct Sounding {
        std::unique_ptr<Voice> voice; // none while paused
        Asset<SoundClip> clip;
        float volume; // of a one-shot
        bool isOneShot;
        float pausedAt = 0;
    };
    const Sounding* ClipSound() const;
    void StartSound(Asset<SoundClip> clip, float volume, float position, bool isOneShot);
    void EndSounds(bool oneShotsToo);
    void Follow();      // before sound is rendered: takes over what has changed
    void ForgetEnded(); // after it
    bool HasSounds() const { return _isDelayed || !_sounds.empty(); }

    Asset<SoundClip> _clip;
    bool _loop = false, _mute = false, _playOnStart = false;
    float _volume = 1, _pitch = 1;
    std::string _group;

    std::vector<Sounding> _sounds;
    float _startPosition = 0;
    double _delay = 0; // seconds left until a delayed start
    bool _isDelayed = false, _isPaused = false;
};

}
