// Configuration with pictures and sounds, which several screens need. Start-up waits until it is there; one that
// cannot be loaded is empty.
#pragma once

#include "app/Runtime.h"
#include "app/core/config/Configs.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace App {

struct IConfigsManager {
    Asset<App::VipTierConfig> VipTierConfig;
    Asset<App::GenericAudioConfig> GenericAudioConfig;
    Property<bool> IsReady;
};

class ConfigsManager : public IConfigsManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    template <class T>
    void Load(std::string_view key, Asset<T>& target);
};

}
