/*
 * Leads an object along a Bezier curve from Origin to the target and restarts its particle effects
 * at each launch. Launch resets place and size and stops the former routine, so that two flights
 * never move the leader at once.
 */
#include "app/ui/flights/FlyingGameObject.h"

#include "runtime/core/Motion.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(FlyingGameObject, Component, Origin, Target, DefaultDuration, _leaderObject, _scaleDownOverTime, _startTowards,
       _endFrom, _particlesEffects)
OPTIONAL_REFERENCES(FlyingGameObject, Target)

void FlyingGameObject::Launch(std::optional<float> seconds) {
    _leaderObject->SetPosition(Origin);
    _leaderObject->SetLocalScale(1);
    for (auto& effect : _particlesEffects)
        effect->Play();
    _movementAnimation.Stop();
    _movementAnimation = StartRoutine(Fly(seconds.value_or(DefaultDuration)));
}

Routine FlyingGameObject::Fly(float seconds) {
    // Both ends are fixed at takeoff; a target that moves is caught up with only by the final
    // placement.
    const Vec3 start = Origin, end = Target->Position();
    for (float elapsed = 0; elapsed < seconds;) {
        elapsed += Time::Delta();
        const float part = Clamp01(elapsed / seconds);
        _leaderObject->SetPosition(Bezier(start, start + _startTowards, end + _endFrom, end, part));
        if (_scaleDownOverTime) _leaderObject->SetLocalScale(1 - part);
        OnProgress.Execute(part);
        co_await NextFrame();
    }
    // Zero seconds skip the loop and come straight here: at the target, shrunk to nothing, with
    // progress 1.
    _leaderObject->SetPosition(Target ? Target->Position() : end);
    _leaderObject->SetLocalScale(0);
    OnProgress.Execute(1);
}

}
