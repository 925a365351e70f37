// The app's music and sounds; a machine plays its own. Buttons of the kit click by themselves.
//
//     _audio->PlayOneShot(_collectSound); // `Asset<SoundClip> _collectSound;`, set by the template: "collect"
//     _audio->PlayAudioEffectMusic(0.75f, _music, true);
#pragma once

#include "app/core/events/AudioConstants.h"

namespace App {

class AudioView;

// A missing clip plays nothing.
class IAudioManager {
public:
    virtual ~IAudioManager() = default;

    virtual AudioView& View() = 0;
    virtual void SilenceMusic(bool silence) = 0; // it plays on, unheard
    virtual void PlayOneShot(const Asset<SoundClip>& clip, float volume = 1) = 0;
    virtual void PlayAudioEffect(const AudioRequestPayload& request) = 0;
    virtual void PlayGenericClickOnShot() = 0;
    virtual void PausePlayingSounds(bool pause) = 0;
    virtual void StopSound(const Asset<SoundClip>& clip) = 0; // one that PlayAudioEffect has started
    virtual void StopMusicSource() = 0;
    virtual void StopAllSoundEffects() = 0;
    virtual void SetLobbyReady() = 0; // the music of spins fades out

    void PlayAudioEffectSFX(float volume, Asset<SoundClip> clip, bool loop = false, bool queue = false,
                            bool silenceOthers = false) {
        PlayAudioEffect({std::move(clip), volume, AudioRequestPayload::AudioType::SoundFX, loop, queue, silenceOthers});
    }
    void PlayAudioEffectMusic(float volume, Asset<SoundClip> clip, bool loop = false, bool queue = false,
                              bool silenceOthers = false) {
        PlayAudioEffect({std::move(clip), volume, AudioRequestPayload::AudioType::Music, loop, queue, silenceOthers});
    }
};

}
