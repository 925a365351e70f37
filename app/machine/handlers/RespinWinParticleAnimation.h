// What a machine may play at the end of its respins, as "<machine>/CustomAnimations/RespinWinAnimation".
#pragma once

#include "app/Runtime.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"

namespace App {

class IAudioManager;

class ICustomAnimation {
public:
    virtual ~ICustomAnimation() = default;
    virtual Routine Play() = 0; // shows its object, and ends with the animation
};

// Lasts as long as its particles, which must not loop.
class RespinWinParticleAnimation : public Component, public ICustomAnimation {
public:
    Routine Play() override;

private:
    Ref<ParticleSystem> _particleSystem;
    Asset<SoundClip> _audioClip;
    Injected<IAudioManager> _audioManager;
};

}
