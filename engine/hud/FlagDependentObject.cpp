/*
 * Compares the flag and the spin count with those last shown, and touches the objects and the
 * counter only when one has changed.
 */
#include "engine/hud/FlagDependentObject.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(FlagDependentObject, Component, flagName, currentState, currentSpins, remainingSpinsCounter, objectsWhenFlagOn,
       objectsWhenFlagOff)
OPTIONAL_REFERENCES(FlagDependentObject, remainingSpinsCounter)

void FlagDependentObject::Update() {
    // An empty lastSpins equals no number, so the first update gets past this even with the flag
    // off and 0 spins.
    if (currentState == lastState && currentSpins == lastSpins) return;
    lastState = currentState;
    lastSpins = currentSpins;
    for (auto& object : objectsWhenFlagOn)
        if (object) object->SetActive(currentState);
    for (auto& object : objectsWhenFlagOff)
        if (object) object->SetActive(!currentState);
    if (remainingSpinsCounter) remainingSpinsCounter->SetText(std::to_string(currentSpins));
}

}
