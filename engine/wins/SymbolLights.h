// A light behind each symbol that wins, so that one sees at once what it was.
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/core/SceneObject.h"

#include <map>
#include <vector>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class SymbolLights {
public:
    void SetLight(Asset<Template> light) { _template = std::move(light); } // none: they stay dark
    void Light(SceneObject& symbol);                                       // once, however many wins it is part of
    void Extinguish();

private:
    Asset<Template> _template;
    std::map<Ref<SceneObject>, Ref<SceneObject>> _lit; // by symbol
    std::vector<Ref<SceneObject>> _dark;               // to be used again
};

}
