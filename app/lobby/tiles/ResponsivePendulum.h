// A lock that hangs on its object's pivot, and swings when its tile moves or is tapped.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"

#include <optional>

namespace App {

class ResponsivePendulum : public Component {
public:
    void OnDrag(Vec2 delta) { AddTorque(-delta.x * TorqueForce); }
    void OnUnlockAttempt() { AddTorque(TorqueForce * AttemptForce); }
    void ResetPosition();

    float TorqueForce = 1000, AttemptForce = -10;

protected:
    void Awake() override { _initialLocalPosition = Object().LocalPosition(); }
    void OnEnable() override { ResetPosition(); }
    void Update() override;
    void FixedUpdate() override;

private:
    void AddTorque(float torque) { _speed += torque / _inertia; }

    float _inertia = 20;                // the torque that adds one degree a second
    float _pull = 70, _friction = 3.2f; // towards hanging straight, and against its speed
    float _limit = 50;                  // degrees to each side

    Vec3 _initialLocalPosition;
    std::optional<float> _firstX; // of a pair of places
    float _lastX = 0, _angle = 0, _speed = 0;
};

}
