// A run of columns in front of a theme's art.
#pragma once

#include "app/lobby/sections/LobbySectionsConfig.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"

namespace App {

class SEMachineSection : public Component {
public:
    void LoadTheme(const std::string& theme); // its width at once, its art when that has come

    Ref<SceneObject> ItemsContainer, TemplateContainer;

private:
    Injected<IAddressablesManager> _addressablesManager;
    Asset<LobbySectionsConfig> _config;
};

}
