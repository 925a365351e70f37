/*
 * Prepares the object tree of a slot so that it can be switched on and off as a whole. Awake
 * checks the names, finds or makes the managers and a reel controller, and leaves everything
 * switched off, with the other parts noted in slotGameObjects. SetSlotActive then switches the
 * managers first and those parts after them.
 */
#include "engine/core/api/ActivateSlot.h"

#include "engine/core/MachinePart.h"
#include "engine/core/spin/ReelControllerManager.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

#include <set>

namespace KVR::SlotEngine::Client {

EXPOSE(ActivateSlot, Component)

void AddMissingComponents(SceneObject& object, std::initializer_list<std::string_view> classes) {
    std::string unknown;
    for (auto name : classes) {
        // A class that is not found is skipped and only logged, and one that the object has
        // already is not added twice.
        auto* type = FindEngineClass(name);
        if (!type)
            unknown += " " + std::string(name);
        else if (!object.GetComponent(*type))
            object.AddComponent(*type);
    }
    if (!unknown.empty()) Log::Info("{} goes without{}", object.Name(), unknown);
}

void ActivateSlot::Awake() {
    std::vector<SceneObject*> parts = Object().FindAll([this](SceneObject& part) { return &part != &Object(); }, true);
    // Begins with the slot's own name, so a part that is called like the slot counts as a
    // duplicate too.
    std::set<std::string_view> names{Object().Name()};
    for (auto* part : parts) {
        if (names.insert(part->Name()).second) continue;
        Log::Error("{}: two objects of a slot are called {}", Object().Path(), part->Name());
        return;
    }

    auto tagged = std::find_if(parts.begin(), parts.end(), [](auto* part) { return part->Tag() == "GameManagers"; });
    if (tagged != parts.end()) {
        slotManagers = *tagged;
        slotManagers->SetActive(false);
        // Taken out of the parts, because SetSlotActive switches the managers separately.
        parts.erase(tagged);
    } else {
        slotManagers = &SceneObject::Create("SlotManagers", &Object());
        slotManagers->SetActive(false);
        AddMissingComponents(*slotManagers,
                             {"GridManager", "SpinModeManager", "LineManager", "AnimateManager", "WinManager",
                              "SymbolScaleAnimation", "SymbolSpineAnimation", "SymbolPoolManager", "WheelManager",
                              "PickemMatchManager", "MysterySymbolManager", "ExpandingReelManager"});
    }
    // One made here hangs below the managers and is not among slotGameObjects, so it depends on
    // its parent alone.
    if (std::none_of(parts.begin(), parts.end(),
                     [](auto* part) { return part->template Get<ReelControllerManager>(); }))
        SceneObject::Create("ReelControllerManager", slotManagers.Get()).Add<ReelControllerManager>();

    for (auto* part : parts) {
        slotGameObjects.push_back(part);
        part->SetActive(false);
    }
}

SceneObject* ActivateSlot::SetSlotActive(bool active) {
    // Without managers, as when Awake stopped at a duplicate name, nothing is switched and the
    // caller gets null.
    if (!slotManagers) return nullptr;
    slotManagers->SetActive(active);
    for (auto& part : slotGameObjects)
        if (part) part->SetActive(active);
    return slotManagers.Get();
}

}
