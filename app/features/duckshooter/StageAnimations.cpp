// What moves on a stage at the game's cues.
#include "app/features/duckshooter/DuckShooterEvents.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Tween.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/templates/Expose.h"

namespace App {

using namespace GlobalAnimationEvents;

// TemplateInitiator publishes the cue as the last part of its setup, so the stage is ready when
// the intro plays.
class IntroAnimation : public Component {
    void Awake() override {
        EventsManager::Instance().Subscribe(OnStartIntroAnimation, *this, &IntroAnimation::StartIntro);
    }
    void StartIntro() { Get<Animator>()->SetTrigger("Start"); }
};

// The cue comes from TemplateInitiator's ending coroutine, after its delay and once the completion
// is no longer paused.
class OutroAnimation : public Component {
    void Awake() override {
        EventsManager::Instance().Subscribe(CommonGameEvents::OnComplete, *this, &OutroAnimation::StartOutro);
    }
    void StartOutro() { Get<Animator>()->SetTrigger("Out"); }
};

// Stops the waves on the same event that starts the missed ducks' reactions and the countdown to
// the outro.
class WaveAnimator : public Component {
    void Awake() override {
        EventsManager::Instance().Subscribe(GlobalTargetEvents::OnStopSelectingTargets, *this,
                                            &WaveAnimator::PauseAnimation);
    }
    void PauseAnimation() { Get<Animator>()->SetTrigger("Pause"); }
};

class ConfettiAnimator : public Component {
    void Awake() override {
        EventsManager::Instance().Subscribe(GlobalPrizeTextEvents::OnRewardTextAppeared, *this,
                                            &ConfettiAnimator::PlayAnimation);
    }
    void PlayAnimation() { _particle->Play(); }

    Ref<ParticleSystem> _particle;
};

// For the animator's "onLeave" of the state in which the flags come in.
class FlagsAnimationBehaviour : public Component {
    // Publishes the cue that FlagActivator waits for, so the swap of the flags follows the
    // animation itself and not a timer.
    void OnStateExit() { EventsManager::Instance().Publish(OnFinishFlagsIntroAnimation); }
};

class FlagActivator : public Component {
    void Awake() override {
        EventsManager::Instance().Subscribe(OnFinishFlagsIntroAnimation, *this, &FlagActivator::ChangeFlags);
    }
    // The two sets are separate objects. Both switches happen in one call, so no frame is drawn
    // with neither set or with both.
    void ChangeFlags() {
        _introFlags->SetActive(false);
        _idleFlags->SetActive(true);
    }

    Ref<SceneObject> _introFlags, _idleFlags;
};

// Waits at a height in the world, and comes to its own place with the intro.
class FallingAnimation : public Component {
protected:
    void Awake() override {
        // Must be read before the next line moves the object, or the waiting height would be taken
        // for the final one.
        _endYPosition = Object().LocalPosition().y;
        // The start is a height in the world, the end a local one: with a start of 12 and a local
        // height of 3, the object waits at world y 12 and lands at local y 3. World x is kept and
        // z becomes 0.
        Object().SetPosition({Object().Position().x, _startYPosition, 0});
        EventsManager::Instance().Subscribe(OnStartIntroAnimation, *this, &FallingAnimation::StartFalling);
    }
    virtual void StartFalling() {
        // The targets ignore taps until this event, so it is tied to the end of the fall and not
        // to its start.
        Fall().OnComplete([this] {
            if (_isGun) EventsManager::Instance().Publish(CommonGameEvents::OnInitialGunMovementFinished);
        });
    }
    // Hands back the tween, so that a caller can attach its own completion, as StartFalling does.
    TweenHandle Fall() { return Timed(Tween::MoveLocalY(Object(), _endYPosition, _duration)); }
    // Shared by the fall and the scaling, which keeps both on the same ease and delay.
    TweenHandle Timed(TweenHandle tween) const { return tween.SetEase(_ease).SetDelay(_delay); }

    float _duration = 0, _startYPosition = 0, _delay = 0;
    bool _isGun = false; // its landing lets the player shoot
    // OutBack runs a little past the end and comes back, which gives the landing a small bounce.
    Easing _ease = Ease::OutBack;

private:
    float _endYPosition = 0; // local, which holds when the screen changes its shape meanwhile
};

// Grows from nothing to scale 1 while it falls, whatever scale the template had. Its StartFalling
// attaches no completion, so the gun's event comes from the base version.
class ChangeScaleFallingAnimation : public FallingAnimation {
    void Awake() override {
        FallingAnimation::Awake();
        Object().SetLocalScale(0);
    }
    void StartFalling() override {
        Fall();
        Timed(Tween::Scale(Object(), 1, _duration));
    }
};

// Rises by a fixed step a frame and sways around its first x. From y 0 with a step of 0.05 it
// needs about 200 frames to reach 10, where it stops and stays; one that starts at 10 or above
// does not move.
class BalloonAnimation : public Component {
    static constexpr float HighestYPosition = 10;

    void Start() override { StartRoutine(MoveBalloonCoroutine()); }
    Routine MoveBalloonCoroutine() {
        const Vec3 start = Object().Position();
        while (Object().Position().y < HighestYPosition) {
            // Counted from the start and not from the current x, so the sway can't drift: with a
            // start of 2 and a distance of 0.5, x stays between 1.5 and 2.5.
            const float x = start.x + _xDistance * float(std::sin(_speed * Time::Now()));
            Object().SetPosition({x, Object().Position().y + _yIncreament, start.z});
            // Gives the frame back; without it the loop would run to the top at once.
            co_await EndOfFrame();
        }
    }

    float _yIncreament = 0; // a frame
    float _speed = 0, _xDistance = 0;
};

EXPOSE(IntroAnimation, Component)
ANIMATION_NEEDS(IntroAnimation, "", Trigger("Start"))
EXPOSE(OutroAnimation, Component)
ANIMATION_NEEDS(OutroAnimation, "", Trigger("Out"))
EXPOSE(WaveAnimator, Component)
ANIMATION_NEEDS(WaveAnimator, "", Trigger("Pause"))
EXPOSE(ConfettiAnimator, Component, _particle)
EXPOSE(FlagsAnimationBehaviour, Component, OnStateExit)
EXPOSE(FlagActivator, Component, _introFlags, _idleFlags)
EXPOSE(FallingAnimation, Component, _duration, _startYPosition, _delay, _isGun, _ease)
EXPOSE(ChangeScaleFallingAnimation, FallingAnimation)
EXPOSE(BalloonAnimation, Component, _yIncreament, _speed, _xDistance)

}
