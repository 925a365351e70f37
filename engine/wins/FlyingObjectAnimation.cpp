/*
 * Moves the leader along a Bezier curve, frame by frame, from the origin to where the target is at
 * launch. Launch resets the leader and starts Fly, which reports its progress; a target must be
 * set before that.
 */
#include "engine/wins/FlyingObjectAnimation.h"

#include "runtime/draw/ParticleSystem.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(FlyingObjectAnimation, Component, _origin, _target, _leaderObject, _defaultDuration, _scaleDownOverTime,
       _startTowards, _endFrom, _particlesEffects)
OPTIONAL_REFERENCES(FlyingObjectAnimation, _target)

Vec3 BezierCurveData::GetPoint(float t) const {
    float u = 1 - t;
    // Halfway the weights are 1/8, 3/8, 3/8 and 1/8.
    return Start * (u * u * u) + StartTangent * (3 * u * u * t) + EndTangent * (3 * u * t * t) + End * (t * t * t);
}

void FlyingObjectAnimation::Launch(std::optional<float> seconds) {
    _leaderObject->SetLocalPosition(_origin);
    _leaderObject->SetLocalScale(1);
    for (auto& effect : _particlesEffects)
        if (effect) effect->Play();
    if (IsActiveAndEnabled()) StartRoutine(Fly(seconds.value_or(_defaultDuration)));
}

Routine FlyingObjectAnimation::Fly(float seconds) {
    Vec3 end = _target->LocalPosition();
    BezierCurveData curve(_origin, end, _origin + Vec3(_startTowards), end + Vec3(_endFrom));
    for (float elapsed = 0; elapsed < seconds;) {
        co_await NextFrame();
        elapsed += Time::Delta();
        float t = Clamp01(elapsed / seconds);
        _leaderObject->SetLocalPosition(curve.GetPoint(t));
        if (_scaleDownOverTime) _leaderObject->SetLocalScale(1 - t);
        // The 1 is sent once, after the loop, and so also when seconds is 0.
        if (t < 1) OnProgress.OnNext(t);
    }
    // The target may have moved since the curve was made.
    _leaderObject->SetLocalPosition(_target->LocalPosition());
    _leaderObject->SetLocalScale(0);
    OnProgress.OnNext(1);
}

}
