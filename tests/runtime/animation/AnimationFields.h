// What templates say of animators and players: tests write it in place, where templates name files.
#pragma once

#include "runtime/animation/AnimationPlayer.h"
#include "runtime/animation/Animator.h"

namespace Tests {

using namespace Runtime;

struct AnimatorFields : Animator {
    static Asset<AnimationController>& ControllerOf(Animator& animator) {
        return animator.*(&AnimatorFields::_controller);
    }
    static Event<>& OnLeaveOf(Animator& animator, const std::string& state) {
        return (animator.*(&AnimatorFields::_onLeave))[state];
    }
};

struct AnimationPlayerFields : AnimationPlayer {
    static Asset<AnimationClip>& ClipOf(AnimationPlayer& player) { return player.*(&AnimationPlayerFields::_clip); }
};

}
