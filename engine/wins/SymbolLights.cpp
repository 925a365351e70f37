/*
 * Places a lit object where a winning symbol stands, and keeps switched-off ones in a pool that is
 * used up before new ones are made.
 */
#include "engine/wins/SymbolLights.h"

#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

void SymbolLights::Light(SceneObject& symbol) {
    if (!_template || _lit[&symbol]) return;
    Ref<SceneObject> light;
    // A pooled light can have become an empty reference, so those are discarded on the way.
    while (!light && !_dark.empty()) {
        light = _dark.back();
        _dark.pop_back();
    }
    if (!light) light = &Instantiate(*_template, {symbol.Parent() ? symbol.Parent()->Parent() : nullptr});
    light->SetPosition(symbol.Position());
    light->SetActive(true);
    _lit[&symbol] = light;
}

void SymbolLights::Extinguish() {
    for (auto& [symbol, light] : std::exchange(_lit, {})) {
        if (!light) continue;
        light->SetActive(false);
        _dark.push_back(light);
    }
}

}
