/*
 * Plays the popups' one sound at a time and keeps the machine's other audio muted for the length
 * of a clip that asks for it. _othersMuted records that a mute is pending, and both the timer and
 * StopSound end it through UnMuteOthers.
 */
#include "engine/hud/popups/PopupContainer.h"

#include "engine/core/signals/API.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client::Popups {

EXPOSE(PopupContainer, Component, Transform, Dimmer, AnimationCanvas, AudioSource, DimmerCanvas)

void PopupContainer::Awake() {
    SignalHub::Global().AddListener<Project::API::EnableMusicSignal>(
        *this, [this](bool enable) { AudioSource->SetMuted(!enable); });
}

void PopupContainer::SetCamera(Camera* camera) {
    DimmerCanvas->SetCamera(camera);
}

void PopupContainer::PlaySound(const Asset<SoundClip>& clip, bool muteOthers) {
    AudioSource->SetClip(clip);
    AudioSource->Play();
    if (!muteOthers) return;
    _othersMuted = true;
    SignalHub::Global().Dispatch<Project::API::TempMuteAllAudio>(true);
    // The timer of an earlier clip would otherwise unmute the machine in the middle of this one.
    _unmuting.Stop();
    _unmuting = After(*this, clip->Length(), [this] { UnMuteOthers(); });
}

void PopupContainer::StopSound(const Asset<SoundClip>& clip) {
    // A null clip stops whatever is playing.
    if (clip && AudioSource->Clip() && AudioSource->Clip() != clip) return;
    _unmuting.Stop();
    AudioSource->Stop();
    AudioSource->SetClip(nullptr);
    UnMuteOthers();
}

void PopupContainer::UnMuteOthers() {
    // The flag is cleared first, so one mute is followed by one unmute, and none is sent when
    // nothing was muted.
    if (std::exchange(_othersMuted, false)) SignalHub::Global().Dispatch<Project::API::TempMuteAllAudio>(false);
}

}
