/*
 * Changes volumes and waits on sound sources in coroutines that look at the source once a frame.
 * The two fades share MoveVolume for their steps, then set the exact volume and wait one more
 * frame. They use the source unchecked, so it has to live until they end; the waits test it each
 * frame and end when it is gone.
 */
#include "app/core/shortcuts/Sounds.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "runtime/core/Motion.h"

namespace App {

namespace {

constexpr float Inaudible = 0.01f; // as a difference of volumes
constexpr float NearlyAll = 0.99f; // of a clip

void MoveVolume(SoundSource& source, float target, float swingTime) {
    // The step is a share of the full range: a swing of 2 s and a frame of 0.02 s give 0.01. A
    // time of zero or less gives 1, which reaches the target at once.
    source.SetVolume(MoveTowards(source.Volume(), target, swingTime > 0 ? Time::Delta() / swingTime : 1));
}

}

Routine Utils_VolumeOverTime::SetVolumeOverTime(Ref<SoundSource> source, float volume, float overTime) {
    const float target = Clamp01(volume);
    for (; source->Volume() < target - Inaudible; co_await NextFrame())
        MoveVolume(*source, target, overTime);
    source->SetVolume(target);
    co_await NextFrame();
}

Routine Utils_VolumeOverTime::DropVolumeOverTime(Ref<SoundSource> source, float dropDuration, bool stopAtTheEnd) {
    for (; source->Volume() > Inaudible; co_await NextFrame())
        MoveVolume(*source, 0, dropDuration);
    source->SetVolume(0);
    co_await NextFrame();
    if (stopAtTheEnd && source->IsPlaying()) source->Stop();
}

Routine Utils_VolumeOverTime::WaitForStartOfAudio(Ref<SoundSource> source) {
    while (source && !source->IsPlaying())
        co_await NextFrame();
}

Routine Utils_VolumeOverTime::WaitForEndOfAudio(Ref<SoundSource> source) {
    const Asset<SoundClip> clip = source->Clip();
    // The clip was kept at the start, so a change of clip ends the wait. A clip of 10 s ends it at
    // 9.9 s, even if it is still playing.
    while (clip && source && source->Clip() == clip && source->IsPlaying() &&
           source->Position() < clip->Length() * NearlyAll)
        co_await NextFrame();
}

Routine Utils_VolumeOverTime::WaitWhileAudioPlaying(Ref<SoundSource> source, Asset<SoundClip> clip) {
    while (clip && source && source->Clip() == clip)
        co_await NextFrame();
}

void AudioUtils::TriggerSound(Asset<SoundClip> clip) {
    EventsManager::Instance().Publish(AudioConstants::PlayAudioEvent,
                                      AudioRequestPayload{.Clip = std::move(clip), .SilenceOthers = true});
}

}
