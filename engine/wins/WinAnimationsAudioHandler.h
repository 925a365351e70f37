// Plays the sounds of celebrations, and keeps the rest of the machine quiet while they are heard.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/sound/SoundSource.h"

namespace KVR::SlotEngine::Client::Animations::Win {

using namespace Runtime;

class WinAnimationsAudioHandler : public Component {
public:
    void Play(const Asset<SoundClip>& clip);
    void Stop(const Asset<SoundClip>& clip); // unless another one has begun

protected:
    void Awake() override;
    void OnDestroy() override { MuteOthers(false); }

private:
    void MuteOthers(bool mute);

    Ref<SoundSource> _audioSource; // on the same object
    TimerHandle _unmute;
    bool _othersMuted = false;
};

}
