/*
 * Shows, hides and locks the panel for predefined spins, and turns its dropdown into a name for
 * the next request. The dropdown itself holds the choice: resetting moves it, and reading it falls
 * back to the ordinary spin.
 */
#include "app/machine/overlay/PredefinedSpinsUIManager.h"

#include "runtime/templates/Expose.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Dropdown.h"

namespace App {

EXPOSE(PredefinedSpinsUIManager, Component, CloseBtn, SpinsContainer, ModesToggelsGroup, SpinsDropdown, ToggleTool,
       Close)

namespace {

constexpr const char* DefaultSpin = "Reg";

}

void PredefinedSpinsUIManager::Start() {
    CloseBtn->onClick.Add(*this, [this] { ToggleTool(); });
}

void PredefinedSpinsUIManager::ToggleTool() {
    SpinsContainer->SetActive(!SpinsContainer->IsActive());
}

// Unlike ToggleTool, this can be called again without reopening the panel.
void PredefinedSpinsUIManager::Close() {
    SpinsContainer->SetActive(false);
}

void PredefinedSpinsUIManager::DisableTool(bool usable) {
    SpinsDropdown->SetInteractable(usable);
}

std::string PredefinedSpinsUIManager::GetSelectedSpin() const {
    return SpinsDropdown && !SpinsDropdown->SelectedText().empty() ? SpinsDropdown->SelectedText() : DefaultSpin;
}

void PredefinedSpinsUIManager::ResetToDefault() {
    auto& spins = SpinsDropdown->Options();
    const auto ordinary = std::ranges::find(spins, DefaultSpin);
    // With the options A, B and Reg this selects index 2; a list without Reg gets -1.
    SpinsDropdown->SetValue(ordinary == spins.end() ? -1 : int(ordinary - spins.begin()));
}

void PredefinedSpinsUIManager::ClearTool() {
    for (auto* toggle : ModesToggelsGroup->Children())
        toggle->Destroy();
}

}
