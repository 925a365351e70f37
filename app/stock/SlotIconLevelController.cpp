/*
 * Writes a machine's level on its hint and switches the hint on and off: Activate shows the object
 * and triggers its animation, whose call of OnDeactivated hides it again.
 */
#include "app/stock/SlotIconLevelController.h"

#include "runtime/data/Format.h"

namespace App {

void SlotIconLevelController::Init(int64_t machineId) {
    auto* text = Object().GetInChildren<Text>(true);
    if (auto machine = _machineDataManager->GetMachineData(machineId); machine && text)
        text->SetText("Level " + FormatNumber(machine->Level, "#,##0"));
}

void SlotIconLevelController::Activate() {
    if (Object().IsActive()) return;
    Object().SetActive(true);
    if (auto* animator = Get<Animator>()) animator->SetTrigger("Activate");
}

EXPOSE(SlotIconLevelController, Component, Activate, OnDeactivated)
ANIMATION_NEEDS(SlotIconLevelController, "", Trigger("Activate"), Call("OnDeactivated"))

}
