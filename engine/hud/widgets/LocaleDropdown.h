// Chooses the engine's language from a table of its own, for a machine that is shown without the app.
#pragma once

#include "runtime/data/OrderedMap.h"
#include "runtime/ui/Dropdown.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class SlotEngineAPI;

class LocaleDropdown : public Component {
protected:
    void Start() override;

private:
    void LocaleSelected(int index);

    Ref<Dropdown> dropdown;
    Ref<SlotEngineAPI> slotEngineAPI; // none: that of the scene
    OrderedMap<std::string, OrderedMap<std::string, std::string>> localizationData;
    std::vector<std::string> localeList;
    std::string selectedLocale = "en";
};

}
