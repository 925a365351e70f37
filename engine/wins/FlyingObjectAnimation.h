// Flies an object with its particles along a curve, from an origin to another object.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/core/Math.h"
#include "runtime/streams/Subject.h"

#include <optional>
#include <vector>

namespace Runtime {
class ParticleSystem;
}

namespace KVR::SlotEngine::Client {

using namespace Runtime;

// A cubic one. Without tangents it is a straight line.
struct BezierCurveData {
    Vec3 Start, End, StartTangent, EndTangent;

    BezierCurveData(Vec3 start, Vec3 end)
        : BezierCurveData(start, end, Lerp(start, end, 0.1f), Lerp(start, end, 0.9f)) {}
    BezierCurveData(Vec3 start, Vec3 end, Vec3 startTangent, Vec3 endTangent)
        : Start(start), End(end), StartTangent(startTangent), EndTangent(endTangent) {}
    Vec3 GetPoint(float t) const;
};

class FlyingObjectAnimation : public Component {
public:
    void Launch(std::optional<float> seconds = {});
    Subject<float> OnProgress; // from 0 to 1

    Vec3 Origin() const { return _origin; }
    void SetOrigin(Vec3 local) { _origin = local; }
    SceneObject* Target() const { return _target.Get(); }
    void SetTarget(SceneObject& target) { _target = &target; }

private:
    Routine Fly(float seconds);

    // In the space that the leader moves in.
    Vec3 _origin;
    Ref<SceneObject> _target, _leaderObject;
    float _defaultDuration = 1;
    bool _scaleDownOverTime = false;
    Vec2 _startTowards{0, 5}, _endFrom{-2, -5}; // where it leaves to, seen from the origin, and comes from
    std::vector<Ref<ParticleSystem>> _particlesEffects;
};

}
