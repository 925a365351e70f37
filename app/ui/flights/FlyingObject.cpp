/*
 * Builds a swarm of hidden copies, releases them at intervals and moves each one by its own clock
 * until it arrives. Start fills the list of copies, Spawn activates them one by one, and Update
 * moves the active ones, so being active is what marks a copy as in flight. The arrival of the
 * last copy in the list ends the swarm and schedules its removal. Target, count and callbacks have
 * to be set before Start runs.
 */
#include "app/ui/flights/FlyingObject.h"

#include "app/ui/audio/IAudioManager.h"
#include "runtime/core/Random.h"
#include "runtime/input/Input.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

namespace {

// Stands in for a duration of zero or less, as Update divides by the duration; short positive ones
// pass unchanged.
constexpr float ShortestFlight = 0.1f;
constexpr float TimeForEffects = 2; // after the last arrival

Vec2 PointWithin(float radius) {
    // The distance is drawn evenly, not the area, so points gather towards the middle.
    const float distance = Random::Shared().Between(0, radius), angle = Random::Shared().Between(0, 2 * Pi);
    return Vec2{std::cos(angle), std::sin(angle)} * distance;
}

}

EXPOSE(Destroyable, Component, SelfDestruct)
EXPOSE(FlyingObject, Destroyable, flyingObjects, copiesCount, startDelay, spawnInterval, flightDuration, flightTarget,
       spawnRadius, targetRadius, moveCurve, sizeCurve, randomStartAngle, spinAngle, flyParticles, flyComplete, SoundFx,
       AnimationEnded)
OPTIONAL_REFERENCES(FlyingObject, flyParticles, flyComplete)

void FlyingObject::SetFlightDuration(float seconds) {
    flightDuration = seconds > 0 ? seconds : ShortestFlight;
}

void FlyingObject::AnimationEnded(float seconds) {
    // From here on Update skips the copies, so any still on their way freeze where they are.
    animationEnd = true;
    SelfDestruct(seconds);
}

void FlyingObject::Start() {
    for (auto& source : flyingObjects)
        source->SetActive(false);
    for (int i = 0; i < copiesCount; ++i) {
        // Sources take turns: three sources and five copies give 0, 1, 2, 0, 1. The lower bound of
        // 1 keeps the remainder from dividing by zero, and at() then rejects an empty list.
        const SceneObject& source = *flyingObjects.at(std::size_t(i) % std::max<std::size_t>(flyingObjects.size(), 1));
        SceneObject& copy = Instantiate(source, {source.Parent()});
        _copies.push_back({&copy, PointWithin(spawnRadius), PointWithin(targetRadius)});
        if (randomStartAngle) copy.SetLocalRotation(Random::Shared().Between(-180, 180));
    }
    // Started only once the list is complete: Spawn holds references into it across its waits, and
    // growth would break them.
    StartRoutine(Spawn());
}

Routine FlyingObject::Spawn() {
    co_await Seconds(startDelay);
    if (ObjectsFlyStart) ObjectsFlyStart();
    for (Copy& copy : _copies) {
        copy.object->SetActive(true);
        copy.object->SetPosition(Object().Position());
        copy.object->SetLocalScale(0);
        // With an interval of 0.1, the third copy starts 0.2 seconds after the first and flies
        // just as long.
        copy.startTime = Time::Now();
        if (flyParticles && &copy == &_copies.front()) flyParticles->Play();
        if (OnObjectFlyStart) OnObjectFlyStart(*copy.object);
        co_await Seconds(spawnInterval);
    }
    if (SoundFx) _audioManager->PlayAudioEffectSFX(1, SoundFx);
}

void FlyingObject::Update() {
    for (const Copy& copy : _copies) {
        // Inactive means either not released yet or already arrived.
        if (animationEnd || !copy.object || !copy.object->IsActive()) continue;
        const float part = float(Time::Now() - copy.startTime) / flightDuration;
        part > 1 ? Arrive(copy) : Move(copy, part);
    }
}

void FlyingObject::Move(const Copy& copy, float part) {
    const float way = Clamp01(moveCurve.Evaluate(part));
    // Read anew each frame, so moving the swarm's own object also shifts the paths.
    const Vec3 origin = Object().Position();
    SceneObject& object = *copy.object;
    object.SetPosition(Lerp(origin + copy.startOffset, flightTarget + copy.targetOffset, way));
    object.SetLocalScale(sizeCurve.Evaluate(part));
    object.SetLocalRotation(object.LocalRotation() + spinAngle * Time::Delta());
    if (flyParticles && &copy == &_copies.front()) flyParticles->Object().SetPosition(Lerp(origin, flightTarget, way));
}

void FlyingObject::Arrive(const Copy& copy) {
    if (flyComplete) Instantiate(*flyComplete, {&Object(), &flightTarget}).SetActive(true);
    copy.object->SetActive(false);
    // Flights last equally long, so the last to leave is the last to land. The swarm already
    // counts as ended when this copy's callback runs.
    if (&copy == &_copies.back()) AnimationEnded(TimeForEffects);
    if (OnObjectFlyComplete) OnObjectFlyComplete(*copy.object);
}

void FlyingObjectManager::StartFlyingObjectSequence(const SceneObject& original, Vec3 origin, Vec3 target,
                                                    SceneObject* parent, Container* container,
                                                    std::function<void(SceneObject&)> onComplete) {
    auto* swarm = Instantiate(original, {parent, &origin, 0, container}).Get<FlyingObject>();
    if (!swarm) return;
    swarm->SetFlightTarget(target);
    swarm->OnObjectFlyComplete = std::move(onComplete);
}

// For artists: the space key sends a swarm from the origin to this object.
class FlyingObjectTester : public Component {
    void Update() override {
        if (!Input::WentDown(Key::Space)) return;
        FlyingObject& swarm = Instantiate(*_template, {&Object(), &_origin});
        swarm.SetFlightTarget(Object().Position());
        // In time for Start, which makes the copies from this count on the swarm's first frame.
        swarm.SetCopiesCount(_copies);
        swarm.SetFlightDuration(_duration);
    }

    Ref<FlyingObject> _template;
    Vec3 _origin;
    int _copies = 1;
    float _duration = 1;
};

EXPOSE(FlyingObjectTester, Component, _template, _origin, _copies, _duration)

}
