// Scales an object along two curves, up and down again: when it is pressed, when told to, or all the time.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Ease.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/templates/Event.h"

#include <climits>

namespace App {

class ScaleAnimation : public Component, public PressHandler {
public:
    void GoDownUpLoop(int times = INT_MAX); // so many changes of direction
    void GoDownUpOnce() { GoDownUpLoop(1); }
    void GoFirstCurve() { GoDownUpLoop(0); }
    void GoSecondCurve();
    void SetDirection(bool isUp) { _isUp = isUp; }

    void OnPointerClick(const PointerEvent&) override;
    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;

    Event<> OnStart, OnFinished, OnFirstCurveStart, OnFirstCurveFinished, OnSecondCurveStart, OnSecondCurveFinished;

private:
    void Awake() override;
    void OnEnable() override { _isInteractableDown = _isInteractableUp = true; }
    void OnDisable() override { StopRoutines(); }
    Routine ActiveNormal(int loopAmount);
    const Curve& Current() const { return _isUp ? upCurve : downCurve; }
    void TellFinished();

    Curve upCurve = Curve::Line(0, 0.1f);    // from 0 to 1, added to the scale
    Curve downCurve = Curve::Line(0, -0.1f); // from 1 back to 0, taken from it
    float speed = 1;                         // curves a second
    Vec3 dirXYZ{1, 1, 0};
    bool runOnAwake = false;
    int runOnAwakeLoopTimes = INT_MAX;
    bool isButton = true; // a click plays both curves; otherwise the press one and the release the other
    bool animateOnlyOnce = false;
    Ref<SceneObject> targetTrans; // none: its own object

    Vec3 baseScale;
    bool _isUp = false, _isInteractableDown = true, _isInteractableUp = true;
};

}
