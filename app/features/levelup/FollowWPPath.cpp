/*
 * Each showing starts a routine that tweens the local position from waypoint to waypoint; hiding
 * ends it, and the next one starts again from the position noted in Awake.
 */
#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/core/Tween.h"
#include "runtime/templates/Expose.h"

namespace App {

// Moves its object along waypoints whenever it is shown.
class FollowWPPath : public Component {
    static constexpr float LaterWaySeconds = 2;

    void Awake() override { _startPosition = Object().LocalPosition(); }
    void OnEnable() override { StartRoutine(Follow()); }
    void OnDisable() override { EndOwned(); }

    Routine Follow() {
        Object().SetLocalPosition(_startPosition);
        for (std::size_t i = 0; i < waypoints.size(); ++i) {
            // With 4 waypoints and a timeToGoal of 1, the first leg takes 0.25 s and each later
            // one 2 / 4 = 0.5 s. An empty list never gets here to divide by zero.
            const float seconds = (i == 0 ? timeToGoal : LaterWaySeconds) / float(waypoints.size());
            const Vec3 from = Object().LocalPosition(), way = waypoints[i]->LocalPosition() - from;
            auto move = [this, from, way](float part) { Object().SetLocalPosition(from + way * part); };
            co_await Tween::Value(*this, 0, 1, seconds, move).SetEase(Ease::Linear).Done();
        }
    }

    std::vector<Ref<SceneObject>> waypoints; // beside it, under one parent
    float timeToGoal = 1;
    Vec3 _startPosition;
};
EXPOSE(FollowWPPath, Component, waypoints, timeToGoal)

}
