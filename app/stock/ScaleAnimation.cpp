/*
 * Plays the curves in one routine, ActiveNormal, which moves t towards the end that _isUp names
 * and adds the curve's value to the scale taken in Awake. Each start stops the routine before it,
 * so only one writes the scale. Clicks, presses and releases lead to the same start methods that
 * callers can use.
 */
#include "app/stock/ScaleAnimation.h"

#include "runtime/core/Motion.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

namespace {

constexpr float NearEnough = 0.02f; // to a curve's end

}

void ScaleAnimation::Awake() {
    if (!targetTrans) targetTrans = &Object();
    // All scaling is added to this, so repeated runs do not build up.
    baseScale = targetTrans->LocalScale();
    if (runOnAwake) GoDownUpLoop(runOnAwakeLoopTimes);
}

void ScaleAnimation::GoDownUpLoop(int times) {
    StopRoutines();
    _isUp = true;
    StartRoutine(ActiveNormal(times));
}

void ScaleAnimation::GoSecondCurve() {
    StopRoutines();
    _isUp = false;
    OnSecondCurveStart.Invoke();
    StartRoutine(ActiveNormal(0));
}

Routine ScaleAnimation::ActiveNormal(int loopAmount) {
    // Asked anew each time, because _isUp changes while the routine runs.
    auto target = [this] { return _isUp ? 1.0f : 0.0f; };
    float t = 1 - target();
    OnStart.Invoke();
    for (;; co_await NextFrame()) {
        if (std::abs(t - target()) <= NearEnough) {
            // With 1, t runs up, this turns it round and leaves 0, and the next arrival ends it.
            // With 0 the first arrival does.
            if (loopAmount-- <= 0) co_return TellFinished();
            _isUp = !_isUp;
            t = 1 - target();
        }
        t = MoveTowards(t, target(), speed * Time::Delta());
        // The down curve is subtracted: by default it is -0.1 at t = 1, which gives +0.1, just
        // where the up curve ended, so the turn makes no jump.
        targetTrans->SetLocalScale(baseScale + dirXYZ * (Current().Evaluate(t) * (_isUp ? 1 : -1)));
    }
}

void ScaleAnimation::TellFinished() {
    if (isButton) return OnFinished.Invoke();
    const Curve& played = Current();
    // Compared by value, so two equal curves raise both events.
    if (played == upCurve) OnFirstCurveFinished.Invoke();
    if (played == downCurve) OnSecondCurveFinished.Invoke();
}

void ScaleAnimation::OnPointerClick(const PointerEvent&) {
    if (isButton && IsActiveAndEnabled()) GoDownUpOnce();
}

void ScaleAnimation::OnPointerDown(const PointerEvent&) {
    if (isButton || !IsActiveAndEnabled() || !_isInteractableDown) return;
    // With animateOnlyOnce this stays false until OnEnable sets it again.
    _isInteractableDown = !animateOnlyOnce;
    GoFirstCurve();
    OnFirstCurveStart.Invoke();
}

void ScaleAnimation::OnPointerUp(const PointerEvent&) {
    if (isButton || !IsActiveAndEnabled() || !_isInteractableUp) return;
    _isInteractableUp = !animateOnlyOnce;
    GoSecondCurve();
}

EXPOSE(ScaleAnimation, Component, downCurve, upCurve, speed, dirXYZ, runOnAwake, runOnAwakeLoopTimes, isButton,
       animateOnlyOnce, OnStart, OnFinished, OnFirstCurveStart, OnFirstCurveFinished, OnSecondCurveStart,
       OnSecondCurveFinished, targetTrans, GoDownUpLoop, GoDownUpOnce, GoFirstCurve, GoSecondCurve, SetDirection)
OPTIONAL_REFERENCES(ScaleAnimation, targetTrans)

}
