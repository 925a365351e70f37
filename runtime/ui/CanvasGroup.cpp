/*
 * Tells the controls below to refresh when a group starts or stops blocking interaction, and
 * answers whether the groups around an object allow it.
 */
#include "runtime/ui/CanvasGroup.h"

#include "runtime/templates/Expose.h"
#include "runtime/ui/Control.h"

namespace Runtime {

void CanvasGroup::SetInteractable(bool on) {
    if (_interactable == on) return;
    _interactable = on;
    RefreshControls();
}

// Walks upwards from the object itself. Each enabled group is asked for its own setting before it
// may end the walk, so ignoring parents doesn't override its own refusal.
bool CanvasGroup::LetsInteract(const SceneObject& object) {
    for (const SceneObject* around = &object; around; around = around->Parent())
        if (auto* group = around->Get<CanvasGroup>(); group && group->IsEnabled()) {
            if (!group->_interactable) return false;
            if (group->_ignoreParents) return true;
        }
    return true;
}

void CanvasGroup::OnEnable() {
    DrawScope::OnEnable();
    if (!_interactable) RefreshControls();
}

void CanvasGroup::OnDisable() {
    DrawScope::OnDisable();
    if (!_interactable) RefreshControls();
}

void CanvasGroup::RefreshControls() {
    for (Control* control : Object().GetAllInChildren<Control>())
        control->Refresh();
}

EXPOSE(CanvasGroup, DrawScope, _alpha, _interactable, _blocksTouches, _ignoreParents, SetAlpha, SetInteractable)

}
