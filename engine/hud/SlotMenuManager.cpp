/*
 * Switches between the menu panel and the button that opens it, driven by signals alone. ShowMenu
 * shows one and hides the other, while the paytable's signals touch just the panel and leave the
 * button as it is.
 */
#include "engine/hud/SlotMenuManager.h"

#include "engine/core/signals/Paytable.h"
#include "engine/core/signals/SlotMenu.h"
#include "engine/core/signals/UI.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SlotMenuManager, Component)

void SlotMenuManager::Awake() {
    slotMenuPanel = Object().FindByTag("SlotMenuPanel", true);
    openMenuButton = Object().FindByTag("OpenSlotMenuButton", true);
    auto& hub = SignalHub::Global();
    auto hide = [this] { ShowMenu(false); };
    hub.AddListener<Project::SlotMenu::ActivateMenuSignal>(*this, [this] { ShowMenu(true); });
    hub.AddListener<Project::SlotMenu::DeactivateMenuSignal>(*this, hide);
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, hide);
    // The listeners keep copies of this lambda, as the local itself ends with Awake.
    auto setPanel = [this](bool active) {
        if (slotMenuPanel) slotMenuPanel->SetActive(active);
    };
    hub.AddListener<Project::Paytable::ActivatePanelSignal>(*this, [setPanel] { setPanel(false); });
    // Waits for the paytable to be hidden, not for the request to close it.
    hub.AddListener<Project::Paytable::OnDeactivatedPanel>(*this, [setPanel] { setPanel(true); });
}

void SlotMenuManager::ShowMenu(bool show) {
    if (slotMenuPanel) slotMenuPanel->SetActive(show);
    if (openMenuButton) openMenuButton->SetActive(!show);
}

}
