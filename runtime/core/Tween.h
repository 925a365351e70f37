// Values that move over time: positions, scales, colours, fills, or any number.
//
//     Tween::Move(*coin, target, 0.6f).SetEase(Ease::InQuad).OnComplete([this] { Land(); });
//     Sequence(*this).Then(Tween::Scale(object, 1.2f, 0.2f)).Join(Tween::Fade(*image, 0, 0.2f)).Wait(1).Call(...);
//
// A tween ends with its owner: the object or component that it moves, unless OwnedBy says otherwise. Stopping never
// runs completion. A zero-length tween completes in a later frame, never inside the call.
#pragma once

#include "runtime/core/Ease.h"
#include "runtime/core/Math.h"
#include "runtime/core/Owner.h"

#include <functional>
#include <memory>

namespace Runtime {

class SceneObject;
class Component;
struct TweenState;
struct SequenceState;
struct RoutineState;

// Set the options in the call that makes it; it starts in this frame's Tweens step. Copies share one tween.
class TweenHandle {
public:
    TweenHandle() = default;

    TweenHandle& SetEase(Easing easing);
    TweenHandle& SetDelay(float seconds);
    TweenHandle& SetLoops(int count, bool backAndForth = false); // -1: for ever
    TweenHandle& SetRelative();                                  // the end value is added to the start value
    TweenHandle& SetRealTime();
    TweenHandle& OwnedBy(Owner& owner);
    TweenHandle& OnStart(std::function<void()> action); // after the delay
    TweenHandle& OnUpdate(std::function<void()> action);
    TweenHandle& OnComplete(std::function<void()> action);

    bool IsRunning() const;
    float Elapsed() const; // seconds, without the delay
    float Duration() const;
    void Stop() noexcept; // values stay where they are
    void Complete();      // jumps to the end and runs completion
    void SetPaused(bool paused);

    // `co_await tween.Done();`: until it has completed or was stopped.
    struct DoneWait {
        std::shared_ptr<TweenState> state;
        bool IsOver() const;
        void WakeWhenOver(const std::shared_ptr<RoutineState>& waiter) const;
    };
    DoneWait Done() const { return {_state}; }

    explicit TweenHandle(std::shared_ptr<TweenState> state) : _state(std::move(state)) {}

private:
    friend class Sequence;
    std::shared_ptr<TweenState> _state;
};

namespace Tween {
TweenHandle Move(SceneObject& object, Vec3 world, float seconds);
TweenHandle MoveLocal(SceneObject& object, Vec3 local, float seconds);
TweenHandle MoveX(SceneObject& object, float world, float seconds);
TweenHandle MoveY(SceneObject& object, float world, float seconds);
TweenHandle MoveLocalX(SceneObject& object, float local, float seconds);
TweenHandle MoveLocalY(SceneObject& object, float local, float seconds);
TweenHandle MoveAnchored(SceneObject& object, Vec2 position, float seconds);
TweenHandle Scale(SceneObject& object, Vec3 scale, float seconds);
inline TweenHandle Scale(SceneObject& object, float scale, float seconds) {
    return Scale(object, Vec3{scale, scale, scale}, seconds);
}
// Local z in degrees, as far as it says (more than a turn too); RotateShort goes the short way.
TweenHandle Rotate(SceneObject& object, float degrees, float seconds);
TweenHandle RotateShort(SceneObject& object, float degrees, float seconds);
// Swings around the present rotation and ends there.
TweenHandle ShakeRotation(SceneObject& object, float strength, float seconds, int swings = 10);
// Whatever has a colour: sprites, images, texts, canvas groups, skeletons (see Tinted).
TweenHandle Tint(Component& target, Color color, float seconds);
TweenHandle Fade(Component& target, float alpha, float seconds);
TweenHandle Fill(Component& image, float amount, float seconds);
TweenHandle Value(Owner& owner, float from, float to, float seconds, std::function<void(float)> apply);
// A double keeps balances of many digits exact.
TweenHandle Number(Owner& owner, double from, double to, float seconds, std::function<void(double)> apply);

void StopAll(SceneObject& object) noexcept; // all that move this object or its components
void StopAll(Owner& owner) noexcept;
}

// What Tint and Fade move. Every component that draws implements it.
class Tinted {
public:
    virtual ~Tinted() = default;
    virtual Color GetColor() const = 0;
    virtual void SetColor(Color color) = 0;
};
class Fillable {
public:
    virtual ~Fillable() = default;
    virtual float FillAmount() const = 0;
    virtual void SetFillAmount(float amount) = 0;
};

// Steps one after the other, or side by side. It is one tween itself: it has an owner, loops, callbacks and Stop. A
// step that was stopped, or whose object is gone, leaves its time empty.
class Sequence {
public:
    explicit Sequence(Owner& owner);
    Sequence& Then(TweenHandle tween); // after all before it
    Sequence& Join(TweenHandle tween); // together with the last one
    Sequence& At(float seconds, TweenHandle tween);
    Sequence& Wait(float seconds);
    Sequence& Call(std::function<void()> action);
    TweenHandle& Handle() { return _handle; }
    operator TweenHandle() const { return _handle; }

private:
    SequenceState& State();
    Sequence& Add(double start, const TweenHandle& tween);
    TweenHandle _handle;
};

}
