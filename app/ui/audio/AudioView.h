// The sources that the app's sounds come from, and the clips that everybody uses.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Routine.h"
#include "runtime/sound/SoundSource.h"

namespace App {

// One channel of music. It does one thing at a time: each of these ends what it was doing.
class MusicInstance : public Component {
public:
    void FadeOut(float seconds, bool stop = true); // unless it is not playing
    void SetVolume(float volume, float seconds);   // seconds for a rise from 0 to 1; it drops at once
    void Run(Routine routine);
    void Cancel() { _routine.Stop(); }

    void Play(const Asset<SoundClip>& clip, bool loop); // from its start; these leave a fade alone
    void Restart();
    bool IsPlaying() const;

    Ref<SoundSource> MusicSource;

private:
    RoutineHandle _routine;
};

class AudioView : public Component {
public:
    std::vector<Ref<SoundSource>> EffectsAudioSources; // grows when all are busy
    Ref<MusicInstance> MainMusic, UserSpinMusic, AutoSpinsMusic, FreeSpinsMusic, BigWinMusic, RegularWinMusic;
    Asset<SoundClip> ButtonClickGeneric;
    std::vector<Asset<SoundClip>> WelcomeTracks;
    std::vector<Ref<SoundSource>> AudioSources; // all that it has at its start
};

}
