/*
 * Counts the finds of one set from the last Reset on, and after each change switches the progress
 * objects and the text to the new count.
 */
#include "engine/hud/pickem/PickemSetCounter.h"

#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

using ProgressInfo = PickemSetCounter::ProgressInfo;
JSON_FIELDS(ProgressInfo, JSON_KEYS(ProgressInfo, itemCount, objects))
EXPOSE(PickemSetCounter, Component, setName, cumulativeDisplay, textCounter, progression)
OPTIONAL_REFERENCES(PickemSetCounter, textCounter)

void PickemSetCounter::Reset(int maximum) {
    currentValue = 0;
    maximumValue = maximum;
    Show();
}

void PickemSetCounter::Increment() {
    ++currentValue;
    Show();
}

void PickemSetCounter::Show() {
    // At a count of 2, entries for 1, 2 and 3 show only 2, or 1 and 2 when cumulative. An entry
    // for 0 shows right after Reset.
    for (auto& [itemCount, objects] : progression)
        for (auto& object : objects)
            if (object) object->SetActive(itemCount == currentValue || (cumulativeDisplay && itemCount < currentValue));
    if (textCounter) textCounter->SetText(fmt::format("{}/{}", currentValue, maximumValue));
}

}
