/*
 * Makes each large button known to its manager. SpinButton and FreeSpinButton do so once, on
 * waking, with the mode they belong to; WheelSpinButton does so whenever it is enabled, without a
 * mode. SpinButton also listens for signals that disable or lock it.
 */
#include "engine/hud/SpinButton.h"

#include "engine/core/ModeData.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Paytable.h"
#include "engine/core/signals/UI.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SpinButton, SimpleButton)
EXPOSE(FreeSpinButton, SimpleButton)
EXPOSE(WheelSpinButton, SimpleButton)

namespace {

std::string ModeOf(const Component& button, const std::string& defaultMode) {
    // The mode is read from the parents, so the button must already be in its place in the tree
    // when it wakes.
    if (auto* data = button.Object().GetInParents<ModeData>()) return data->mode;
    Log::Warning("{} couldnt find ModeData, forced to use {} as mode", button.Class().Name(), defaultMode);
    return defaultMode;
}

}

void SpinButton::Awake() {
    auto& hub = SignalHub::Global();
    hub.Dispatch<Project::SpinButtonManager::SetSpinButtonEvent>(ModeOf(*this, "main"), *this);
    hub.AddListener<Project::Paytable::ActivatePanelSignal>(*this, &SimpleButton::DisableButton);
    hub.AddListener<Project::Paytable::DeactivatePanelSignal>(*this, &SimpleButton::EnableButton);
    hub.AddListener<Project::API::EnableButtonsSignal>(*this, &SimpleButton::EnableButton);
    hub.AddListener<Project::API::DisableButtonsSignal>(*this, &SimpleButton::DisableButton);
    // Locking and disabling are separate flags: a button that is both needs both undone, unless it
    // is kept on.
    hub.AddListener<Project::API::EnableButtonColliderSignal>(*this, &SimpleButton::EnableCollider);
    hub.AddListener<Project::UI::EnableButtonColliderSignal>(*this, &SimpleButton::EnableCollider);
    hub.AddListener<Project::API::DisableButtonColliderSignal>(*this, &SimpleButton::DisableCollider);
    hub.AddListener<Project::UI::DisableButtonColliderSignal>(*this, &SimpleButton::DisableCollider);
}

void FreeSpinButton::Awake() {
    SignalHub::Global().Dispatch<Project::FreeSpinButtonManager::SetSpinButtonEvent>(ModeOf(*this, "freespin_mode"),
                                                                                     *this);
}

void WheelSpinButton::OnEnable() {
    // The base fetches the renderer first; without it, a picture set in answer to the signal below
    // could not be shown.
    SimpleButton::OnEnable();
    SignalHub::Global().Dispatch<Project::WheelSpinButtonManager::SetSpinButtonEvent>(*this);
}

}
