// Components that give an object one small movement.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/AnimationPlayer.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

// Blinks a canvas group.
class CanvasGroupAlpahAnim : public Component {
    void Awake() override;
    void Update() override;

    float speed = 15;        // swings a second
    Ref<CanvasGroup> canvas; // none: the one on its object
    float target = 0;
};

// Shows a sprite whenever it is enabled, and lets it fade after a while.
class ObjectFader : public Component {
    void OnEnable() override;
    void OnDisable() override { StopRoutines(); }
    Routine Fade();

    float speed = 1; // 1 takes five seconds, 10 half a second
    float delay = 2;
    Ref<SpriteRenderer> sprite;
};

class RotateTransform : public Component {
    void Update() override;

    float _rotationSpeed = 100; // degrees a second
};

// Plays an animation of its object's skeleton again and again, with pauses.
class PlaySpineSkeletonGraphicByInterval : public Component {
public:
    void Play();

private:
    void Start() override;

    std::string _animationName;
    float _interval = 1; // seconds from start to start
};

namespace AnimationTools {
float playAnimationAndReturnDuration(AnimationPlayer* animation); // seconds; 0 when nothing plays
}

}
