// A swarm: copies of its objects leave one after the other and fly to a point. It runs once, from its first frame, and
// then removes itself.
#pragma once

#include "app/Runtime.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"

namespace App {

class IAudioManager;

class Destroyable : public Component {
public:
    virtual void SelfDestruct(float seconds) { Object().Destroy(seconds); }
};

class FlyingObject : public Destroyable {
public:
    void SetFlightTarget(Vec3 world) { flightTarget = world; }
    void SetCopiesCount(int count) { copiesCount = std::max(count, 1); }
    void SetFlightDuration(float seconds);
    void AnimationEnded(float seconds); // it stands still, and goes after that time
    bool isAnimationEnded() const { return animationEnd; }

    std::function<void()> ObjectsFlyStart;
    std::function<void(SceneObject& copy)> OnObjectFlyStart, OnObjectFlyComplete;

private:
    struct Copy {
        Ref<SceneObject> object;
        Vec2 startOffset, targetOffset;
        double startTime = 0;
    };

    void Start() override;
    void Update() override;
    Routine Spawn();
    void Move(const Copy& copy, float part);
    void Arrive(const Copy& copy);

    Injected<IAudioManager> _audioManager;
    std::vector<Ref<SceneObject>> flyingObjects; // copied in turn
    int copiesCount = 10;
    float startDelay = 0, spawnInterval = 0.1f, flightDuration = 1.5f;
    Vec3 flightTarget;
    float spawnRadius = 0.2f, targetRadius = 0.1f; // world units
    Curve moveCurve = Curve::Line(), sizeCurve = Curve::Line(1, 1);
    bool randomStartAngle = true;
    Vec3 spinAngle;                   // degrees a second
    Ref<ParticleSystem> flyParticles; // follows the first copy
    Ref<SceneObject> flyComplete;     // appears where each one arrives
    Asset<SoundClip> SoundFx;         // after the last one has left

    bool animationEnd = false;
    std::vector<Copy> _copies;
};

namespace FlyingObjectManager {

// `onComplete` hears of each copy.
void StartFlyingObjectSequence(const SceneObject& original, Vec3 origin, Vec3 target, SceneObject* parent,
                               Container* container, std::function<void(SceneObject& copy)> onComplete);

}

}
