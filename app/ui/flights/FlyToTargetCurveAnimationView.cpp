/*
 * Moves an object along curves from a remembered start to its target, one step a frame. Enabling
 * the object or an outside call leads to CalculateTransformations, which puts it back at the start
 * and replaces a running flight with a new Fly routine. Subclasses change how a step is applied
 * through Place and what follows the landing through OnArrived.
 */
#include "app/ui/flights/FlyToTargetCurveAnimationView.h"

#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(FlyToTargetCurveAnimationView, Component, FlyTarget, FlyTime, OnCompleteEvent, _offset,
       _recalculateTransformations, _selfDeactivate, _selfDestroy, _activationCase, _positionCurve, _scaleCurve,
       _useShift, _shiftCurve, _useDistanceMult, _shiftMult, _onAwake, _onEnable, _onFlyRun, SetTarget,
       CalculateTransformations)
OPTIONAL_REFERENCES(FlyToTargetCurveAnimationView, FlyTarget)
EXPOSE(FlyToTargetCurveAnim, FlyToTargetCurveAnimationView, StartItemFly)

void FlyToTargetCurveAnimationView::Awake() {
    // Listeners run first, so a move they make here counts as the start.
    _onAwake.Invoke();
    _startPosition = Object().Position();
    _startScale = Object().LocalScale();
}

void FlyToTargetCurveAnimationView::OnEnable() {
    _onEnable.Invoke();
    if (_activationCase == FlyActivate::OnEnable) CalculateTransformations();
}

void FlyToTargetCurveAnimationView::CalculateTransformations() {
    _onFlyRun.Invoke();
    if (_recalculateTransformations) {
        _startPosition = Object().Position();
        _startScale = Object().LocalScale();
    }
    Object().SetPosition(_startPosition);
    Object().SetLocalScale(_startScale);
    _flight.Stop();
    _flight = StartRoutine(Fly());
}

// Across the way, at its widest.
Vec2 FlyToTargetCurveAnimationView::Swing() const {
    // Turns the way by 90 degrees and scales it. For a way of (3, 4) and a multiplier of 5, the
    // distance is 5 and the swing (-0.8, 0.6); without the distance option it is (-4, 3). A zero
    // distance returns early, as it would divide by zero.
    const Vec2 way = (EndPosition() - _startPosition).XY();
    const float distance = way.Length();
    if (!_useShift || distance == 0) return {};
    return Vec2{-way.y, way.x} / distance * (_useDistanceMult ? distance / _shiftMult : _shiftMult);
}

Routine FlyToTargetCurveAnimationView::Fly() {
    // Taken once at takeoff, so a target that moves later bends the path but not the width of the
    // swing.
    const Vec2 swing = Swing();
    Vec3 end = EndPosition();
    for (float part = 0; part < 1;) {
        // A time of zero or less lands in a single step.
        part = FlyTime > 0 ? Clamp01(part + Time::Delta() / FlyTime) : 1;
        // If the target is gone, the flight goes on to its last known end.
        if (FlyTarget) end = EndPosition();
        Place(Lerp(_startPosition, end, Clamp01(_positionCurve.Evaluate(part))) + swing * _shiftCurve.Evaluate(part),
              Lerp(_startScale, _startScale * _scaleCurve.Evaluate(part), part));
        co_await NextFrame();
    }
    // Emptied before deactivating, so that OnDisable has no flight to stop while this routine
    // still has its events to send.
    _flight = {};
    if (_selfDeactivate) Object().SetActive(false);
    OnCompleteEvent.Invoke();
    OnArrived();
    if (_selfDestroy) Object().Destroy();
}

void FlyToTargetCurveAnimationView::Place(Vec3 position, Vec3 scale) {
    Object().SetPosition(position.XY());
    if (_useShift) Object().SetLocalScale(scale);
}

void FlyToTargetCurveAnim::StartItemFly() {
    if (_activationCase == FlyActivate::OnCall) CalculateTransformations();
}

void FlyToTargetCurveAnim::Place(Vec3 position, Vec3 scale) {
    Object().SetPosition(position);
    Object().SetLocalScale(scale);
}

void FlyToTargetCurveAnim::OnArrived() {
    if (OnComplete) OnComplete();
}

}
