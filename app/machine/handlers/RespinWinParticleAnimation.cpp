/*
 * Shows the object, starts its sound and particles together, and ends the routine when the
 * particles have stopped.
 */
#include "app/machine/handlers/RespinWinParticleAnimation.h"

#include "app/ui/audio/IAudioManager.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(RespinWinParticleAnimation, Component, _particleSystem, _audioClip)

Routine RespinWinParticleAnimation::Play() {
    Object().SetActive(true);
    _audioManager->PlayOneShot(_audioClip);
    _particleSystem->Play();
    // The wait also ends if the particle system is gone, so the awaiting routine is not held up.
    co_await Until([particles = _particleSystem] { return !particles || !particles->IsPlaying(); });
}

}
