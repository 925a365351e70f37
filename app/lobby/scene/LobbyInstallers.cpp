// What lives as long as the lobby's scene: its own views and controllers, and what machines and features need there.
#include "app/core/start/Services.h"
#include "app/lobby/bottomhud/IBottomHudController.h"
#include "app/lobby/categories/CategoriesConfig.h"
#include "app/lobby/machines/LobbyMachinesController.h"
#include "app/lobby/scene/LobbyConfig.h"
#include "app/lobby/scene/LobbyStateController.h"
#include "app/lobby/tophud/TopHudController.h"
#include "app/ui/products/GameProducts.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Installer.h"
#include "runtime/templates/Expose.h"

namespace App {

JSON_FIELDS(MachineItemTransformConfig, JSON_KEYS(MachineItemTransformConfig, ClientName, IsBig, Size, ImagePos,
                                                  ImageScale, SkeletonPos, SkeletonScale, UnityAnimPos, UnityAnimScale))
JSON_FIELDS(LobbyConfig, JSON_KEYS(LobbyConfig, Music, MachineClick, MachineItemTransformConfigs,
                                   StageLiveDealerLobbyEnabled, ProductionLiveDealerLobbyEnabled))

class LobbySceneInstaller : public Installer {
protected:
    // BindServices adds what was registered for the Lobby group with REGISTER_SERVICE, such as
    // LobbyStateController and LobbyAudioController. The two bindings after it are written out
    // because they need an object or a config that this installer holds.
    void InstallBindings(Container& services) override {
        BindServices(ServiceGroup::Lobby, services);
        // Bound under its interface, with the default sprites handed over from the config asset.
        services.Bind<GameProductsManager>(_productsDefaultSpritesConfig).As<IGameProductDefaultSprites>();
        // The reference is followed here, so it has to be set before the bindings are installed.
        services.BindInstance(*_slotEngineController);
    }

    Ref<SlotEngineController> _slotEngineController;
    Asset<GameProductsDefaultSpritesConfig> _productsDefaultSpritesConfig;
};
EXPOSE(LobbySceneInstaller, Installer, _slotEngineController, _productsDefaultSpritesConfig)

class LobbyInstaller : public Installer {
protected:
    // Makes existing configs and views available for injection instead of creating new ones.
    // SEMachineItem takes its tile overrides from this LobbyConfig, and LobbyAudioController its
    // music.
    void InstallBindings(Container& services) override {
        services.BindInstance(_lobbyConfig);
        services.BindInstance(_categoriesConfig);
        // The views are bound as objects, not as references, so all three must be set by the time
        // this runs.
        services.BindInstance(*_topHudView);
        services.BindInstance(*_machinesView);
        services.BindInstance(*_bottomHudViewContainer);
    }

    Asset<LobbyConfig> _lobbyConfig;
    Asset<CategoriesConfig> _categoriesConfig;
    Ref<ITopHudView> _topHudView;
    Ref<LobbyMachinesView> _machinesView;
    Ref<BottomHudViewContainer> _bottomHudViewContainer;
};
EXPOSE(LobbyInstaller, Installer, _lobbyConfig, _categoriesConfig, _topHudView, _machinesView, _bottomHudViewContainer)

}
