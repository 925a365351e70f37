#pragma once

#include "app/Runtime.h"
#include "runtime/animation/Animator.h"

namespace App {

// Lets buttons and other views drive an animator, if it has one.
class AnimatorView : public Component {
public:
    void TriggerAnimation(const std::string& triggerName);
    void SetAnimationBool(std::string_view animationBoolName, bool value);

private:
    Ref<Animator> _animator;
};

}
