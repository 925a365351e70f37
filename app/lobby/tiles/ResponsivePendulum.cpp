/*
 * Swings the object like a damped pendulum. Update measures how far the object has moved sideways,
 * and that movement or a tap adds speed through AddTorque. FixedUpdate then turns speed into an
 * angle, pulling the object back and slowing it until it rests.
 */
#include "app/lobby/tiles/ResponsivePendulum.h"

#include "runtime/core/Clock.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(ResponsivePendulum, Component, TorqueForce, AttemptForce, _inertia, _pull, _friction, _limit)

void ResponsivePendulum::ResetPosition() {
    Object().SetLocalPosition(_initialLocalPosition);
    _firstX.reset(); // the way it went unseen does not push it
}

void ResponsivePendulum::Update() {
    const float x = Object().Position().x;
    // Two changes of place make one push. With x going from 100 to 104 and then 110, the first
    // only stores 104; the second pushes by 6, which at the default settings changes the speed by
    // -300 degrees a second.
    if (x == std::exchange(_lastX, x)) return;
    if (const auto first = std::exchange(_firstX, std::nullopt))
        OnDrag({x - *first, 0});
    else
        _firstX = x;
}

void ResponsivePendulum::FixedUpdate() {
    if (_angle == 0 && _speed == 0) return;
    const float step = Time::FixedStep();
    _speed -= (_pull * Degrees(std::sin(Radians(_angle))) + _friction * _speed) * step;
    _angle += _speed * step;
    // At the limit the speed is dropped as well, so the swing turns back under the pull alone.
    if (std::abs(_angle) > _limit) _angle = std::copysign(_limit, _angle), _speed = 0;
    // Exact zeros let the check at the top skip the work until the next push.
    if (constexpr float Rest = 0.05f; std::abs(_angle) < Rest && std::abs(_speed) < Rest) _angle = _speed = 0;
    Object().SetLocalRotation(_angle);
}

}
