/*
 * Changes an object a little at a time, either in Update or in a routine that waits between steps.
 * Changes made in Update are scaled by the frame's time, so their pace does not depend on the
 * frame rate.
 */
#include "app/stock/SimpleAnimations.h"

#include "runtime/animation/Skeleton.h"
#include "runtime/core/Motion.h"
#include "runtime/core/Repeat.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

namespace {

constexpr double FadeStepTime = 0.05;
// From full alpha, speed 1 needs 1 / 0.01 = 100 steps of 0.05 seconds.
constexpr float FadeStep = 0.01f; // at speed 1

}

void CanvasGroupAlpahAnim::Awake() {
    if (!canvas) canvas = &Object().GetOrAdd<CanvasGroup>();
}

void CanvasGroupAlpahAnim::Update() {
    // MoveTowards stops at the target, so the tests below see exactly 1 or 0 and turn around. At
    // speed 15 and 60 frames a second a step is 0.25, thus four frames a swing.
    canvas->SetAlpha(MoveTowards(canvas->Alpha(), target, speed * Time::Delta()));
    if (canvas->Alpha() >= 1) target = 0;
    if (canvas->Alpha() <= 0) target = 1;
}

void ObjectFader::OnEnable() {
    if (!sprite) return;
    // Has to come before Fade, which takes its starting alpha from the sprite.
    sprite->SetAlpha(1);
    StartRoutine(Fade());
}

Routine ObjectFader::Fade() {
    // Read once, before the delay: each step writes this whole colour back, so a tint set by
    // others meanwhile is lost.
    Color color = sprite->GetColor();
    co_await Seconds(delay);
    // The sprite may be gone after a wait, so it is tested before each step.
    while (sprite && sprite->Alpha() > 0) {
        color.a = std::max(0.0f, color.a - speed * FadeStep);
        sprite->SetColor(color);
        co_await Seconds(FadeStepTime);
    }
}

void RotateTransform::Update() {
    Object().SetLocalRotation(Object().LocalRotation().z + _rotationSpeed * Time::Delta());
}

void PlaySpineSkeletonGraphicByInterval::Start() {
    Repeat(*this, _interval, [this] { Play(); });
}

void PlaySpineSkeletonGraphicByInterval::Play() {
    if (auto* skeleton = Get<Skeleton>()) skeleton->Play(0, _animationName, false);
}

float AnimationTools::playAnimationAndReturnDuration(AnimationPlayer* animation) {
    if (!animation || !animation->Clip()) return 0;
    animation->Play();
    return animation->IsPlaying() ? animation->Clip()->length : 0;
}

EXPOSE(CanvasGroupAlpahAnim, Component, speed, canvas, target)
EXPOSE(ObjectFader, Component, speed, delay, sprite)
EXPOSE(RotateTransform, Component, _rotationSpeed)
EXPOSE(PlaySpineSkeletonGraphicByInterval, Component, _animationName, _interval, Play)
OPTIONAL_REFERENCES(CanvasGroupAlpahAnim, canvas)
OPTIONAL_REFERENCES(ObjectFader, sprite)

}
