// Flies one object, with what trails it, in a bow from a point to a target.
#pragma once

#include "app/Runtime.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/streams/Command.h"

#include <optional>

namespace App {

class FlyingGameObject : public Component {
public:
    void Launch(std::optional<float> seconds = {}); // anew, if it flies

    Vec3 Origin; // world
    Ref<SceneObject> Target;
    float DefaultDuration = 1;
    Command<float> OnProgress; // each frame; the last one is exactly 1

private:
    Routine Fly(float seconds);

    Ref<SceneObject> _leaderObject;
    bool _scaleDownOverTime = false;
    Vec2 _startTowards{0, 5}, _endFrom{-2, -5}; // the bow, in world units from the origin and from the target
    std::vector<Ref<ParticleSystem>> _particlesEffects;
    RoutineHandle _movementAnimation;
};

}
