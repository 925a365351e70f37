// Flies its own object to a target that may move, straight or with a swing to the sides.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/core/Ease.h"
#include "runtime/templates/Event.h"

namespace App {

NAMED_ENUM(FlyActivate, OnEnable, OnCall)

class FlyToTargetCurveAnimationView : public Component {
public:
    void SetTarget(SceneObject* target) { FlyTarget = target; }
    Vec3 EndPosition() const { return FlyTarget->Position() + _offset; }
    void CalculateTransformations(); // starts a flight

    Ref<SceneObject> FlyTarget;
    float FlyTime = 2;
    Event<> OnCompleteEvent;

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override { _flight.Stop(); }
    virtual void Place(Vec3 position, Vec3 scale);
    virtual void OnArrived() {}

    FlyActivate _activationCase = FlyActivate::OnEnable;
    float _shiftMult = 5; // how far it swings: the way divided by this, or world units

private:
    Routine Fly();
    Vec2 Swing() const;

    Vec3 _offset;
    bool _recalculateTransformations = false; // each flight starts where the object is, not where it woke
    bool _selfDeactivate = false, _selfDestroy = false;
    Curve _positionCurve = Curve::Line(), _scaleCurve = Curve::Line(1, 1);
    bool _useShift = false, _useDistanceMult = true;
    Curve _shiftCurve{{{0, 0}, {0.3f, 1}, {0.7f, -1}, {1, 0}}};
    Event<> _onAwake, _onEnable, _onFlyRun;

    Vec3 _startPosition, _startScale{1, 1, 1};
    RoutineHandle _flight;
};

// Keeps its depth, and follows its scale curve also without a swing.
class FlyToTargetCurveAnim : public FlyToTargetCurveAnimationView {
public:
    void StartItemFly(); // of one that waits for a call
    float& ShiftMultProperty() { return _shiftMult; }

    std::function<void()> OnComplete;

private:
    void Place(Vec3 position, Vec3 scale) override;
    void OnArrived() override;
};

}
