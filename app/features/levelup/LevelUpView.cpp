/*
 * Hands itself to the controller on Awake, then lets the profile animation and OnHidden
 * subscribers follow its being enabled and disabled.
 */
#include "app/features/levelup/LevelUpView.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(LevelUpView, Component, Toaster, MachineUnlockToaster, ProfileAnimator)
ANIMATION_NEEDS(LevelUpView, "ProfileAnimator", Trigger("StartProfileAnim"), Trigger("ResetProfileAnim"))

void LevelUpView::Awake() {
    _controller->View.Set(this);
}

void LevelUpView::OnDisable() {
    ProfileAnimator->ResetTrigger("ResetProfileAnim");
    OnHidden.OnNext();
}

}
