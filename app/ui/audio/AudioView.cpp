/*
 * Drives one music channel through a single routine slot for volume changes, while clip and loop
 * go straight to the source. A caller can therefore start a rise and then play a clip under it.
 */
#include "app/ui/audio/AudioView.h"

#include "app/core/shortcuts/Sounds.h"

namespace App {

void MusicInstance::FadeOut(float seconds, bool stop) {
    if (IsPlaying()) Run(Utils_VolumeOverTime::DropVolumeOverTime(MusicSource, seconds, stop));
}

void MusicInstance::SetVolume(float volume, float seconds) {
    Run(Utils_VolumeOverTime::SetVolumeOverTime(MusicSource, volume, seconds));
}

void MusicInstance::Run(Routine routine) {
    // Two routines at once would both write the volume of the same source.
    Cancel();
    _routine = StartRoutine(std::move(routine));
}

void MusicInstance::Play(const Asset<SoundClip>& clip, bool loop) {
    MusicSource->SetClip(clip);
    MusicSource->SetLoop(loop);
    Restart();
}

void MusicInstance::Restart() {
    // A channel that never got a clip stays as it is.
    if (!MusicSource->Clip()) return;
    MusicSource->Stop();
    MusicSource->Play();
}

bool MusicInstance::IsPlaying() const {
    if (!MusicSource) Log::Error("MusicInstance: MusicSource is null");
    return MusicSource && MusicSource->IsPlaying();
}

EXPOSE(MusicInstance, Component, MusicSource)
EXPOSE(AudioView, Component, EffectsAudioSources, MainMusic, UserSpinMusic, AutoSpinsMusic, FreeSpinsMusic, BigWinMusic,
       RegularWinMusic, ButtonClickGeneric, WelcomeTracks)

}
