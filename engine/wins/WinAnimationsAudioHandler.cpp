/*
 * Plays one clip at a time on its object's sound source and asks all other audio, by a global
 * signal, to be silent until the clip's length has passed, it is stopped, or music is switched
 * off.
 */
#include "engine/wins/WinAnimationsAudioHandler.h"

#include "engine/core/signals/API.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client::Animations::Win {

EXPOSE(WinAnimationsAudioHandler, Component)

void WinAnimationsAudioHandler::Awake() {
    _audioSource = &Object().GetOrAdd<SoundSource>();
    SignalHub::Global().AddListener<Project::API::EnableMusicSignal>(*this, [this](bool on) {
        _audioSource->SetMuted(!on);
        MuteOthers(on && _audioSource->IsPlaying());
    });
}

void WinAnimationsAudioHandler::Play(const Asset<SoundClip>& clip) {
    _audioSource->SetClip(clip);
    _audioSource->Play();
    MuteOthers(!_audioSource->IsMuted());
    _unmute.Stop();
    _unmute = After(*this, clip->Length(), [this] { MuteOthers(false); });
}

void WinAnimationsAudioHandler::Stop(const Asset<SoundClip>& clip) {
    // A late stop for a clip that has since been replaced is ignored; a null clip stops whatever
    // plays.
    if (clip && _audioSource->Clip() && clip != _audioSource->Clip()) return;
    _unmute.Stop();
    _audioSource->Stop();
    _audioSource->SetClip(nullptr);
    MuteOthers(false);
}

void WinAnimationsAudioHandler::MuteOthers(bool mute) {
    if (std::exchange(_othersMuted, mute) != mute) SignalHub::Global().Dispatch<Project::API::TempMuteAllAudio>(mute);
}

}
