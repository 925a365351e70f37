/*
 * Hands triggers and bools on to an animator. The reference is declared optional, so both calls do
 * nothing where the template leaves it unset.
 */
#include "app/core/motion/AnimatorView.h"

#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(AnimatorView, Component, _animator, TriggerAnimation)
OPTIONAL_REFERENCES(AnimatorView, _animator)

void AnimatorView::TriggerAnimation(const std::string& triggerName) {
    if (_animator) _animator->SetTrigger(triggerName);
}

void AnimatorView::SetAnimationBool(std::string_view animationBoolName, bool value) {
    if (_animator) _animator->SetBool(animationBoolName, value);
}

}
