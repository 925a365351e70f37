/*
 * Loads two configurations side by side and reports ready once both are there, in whichever order
 * they arrive.
 */
#include "app/core/config/ConfigsManager.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, ConfigsManager, IConfigsManager)

void ConfigsManager::Initialize() {
    Load("Configs/VipTierConfig", VipTierConfig);
    Load("Configs/GenericAudioConfig", GenericAudioConfig);
}

template <class T>
void ConfigsManager::Load(std::string_view key, Asset<T>& target) {
    auto take = [this, &target](const Asset<T>& config) {
        target = config;
        if (VipTierConfig && GenericAudioConfig) IsReady.Set(true);
    };
    // A failed load hands over a default object, which is not null, so IsReady still comes.
    Assets::Load<T>(key).Then(*this, take, [take](const AsyncError&) { take(std::make_shared<T>()); });
}

}
