/*
 * Fills a dropdown with the locales of a JSON table and hands the chosen one's texts and number
 * format to the engine. Start loads the table, finds the engine API if none was set, and applies
 * the first choice; later choices take the same path through LocaleSelected. The dropdown's index
 * is the index in localeList, so both must keep the same order.
 */
#include "engine/hud/widgets/LocaleDropdown.h"

#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(LocaleDropdown, Component, dropdown, slotEngineAPI, selectedLocale)
OPTIONAL_REFERENCES(LocaleDropdown, slotEngineAPI)

namespace {

// Languages that are not listed write numbers as English does.
Culture CultureOf(std::string_view locale) {
    // The first two letters decide, so "pt-BR" counts as "pt" and writes 1.234,5.
    auto language = locale.substr(0, 2);
    for (auto withPoints : {"de", "es", "it", "nl", "pt", "tr"})
        if (language == withPoints) return {".", ","};
    for (auto withSpaces : {"fr", "pl", "ru", "sv"})
        if (language == withSpaces) return {"\u00a0", ","};
    return Culture::Invariant();
}

}

void LocaleDropdown::Start() {
    auto table = Assets::Exists("demo_localization") ? Assets::LoadNow<Json>("demo_localization") : nullptr;
    if (!table)
        return Log::Error(
            "LocaleDropdown:Start() Can't find demo_localization.json to deserialize and set Language Locals");
    if (!slotEngineAPI) slotEngineAPI = Scene::FindByType<SlotEngineAPI>();
    localizationData = FromJson<decltype(localizationData)>(*table);
    for (auto& [locale, texts] : localizationData)
        localeList.push_back(locale);
    auto selected = std::find(localeList.begin(), localeList.end(), selectedLocale);
    dropdown->SetOptions(localeList);
    // A selectedLocale that the table lacks falls back to its first entry.
    dropdown->SetValue(selected == localeList.end() ? 0 : int(selected - localeList.begin()));
    dropdown->onValueChanged.Add(*this, [this](int index) { LocaleSelected(index); });
    // The listener was added after the value was set, so the initial choice is applied here by
    // hand.
    LocaleSelected(dropdown->Value());
}

void LocaleDropdown::LocaleSelected(int index) {
    // As an unsigned number a negative index becomes huge, so this one test rejects it too, and
    // any index into an empty list.
    if (std::size_t(index) >= localeList.size() || !slotEngineAPI) return;
    selectedLocale = localeList[std::size_t(index)];
    slotEngineAPI->SetLocalizationData(CultureOf(selectedLocale), selectedLocale,
                                       ToJson(localizationData[selectedLocale]).View().Write());
}

}
