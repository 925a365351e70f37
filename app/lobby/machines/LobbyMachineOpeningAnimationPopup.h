// The lobby darkens, the icon that was tapped plays over it, and its game starts. It goes when the loading view is up.
#pragma once

#include "app/lobby/tiles/SEMachineItem.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/stage/GlobalDimmerManager.h"

namespace App {

class LobbyMachineOpeningAnimationPopup : public Popup {
public:
    struct Settings : PopupSettings {
        Ref<SEMachineItem> Tile;
        std::function<void()> StartGame;
    };

    void Init(std::shared_ptr<PopupSettings> settings) override;

protected:
    void Start() override;

private:
    void InitUnityAnimation(const SEMachineItem& tile);
    void InitSpineAnimation(const SEMachineItem& tile);
    void InitSmallAnimation(const SEMachineItem& tile);
    SceneObject& PrepareAnimation(const SceneObject& icon, Vec3 position);
    void FadeForeground(float delay);
    void Finish();

    Injected<GlobalDimmerManager> _globalDimmerManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<IPopupDimmer> _popupDimmer;

    Ref<Image> _backgroundTint, _foregroundTint;
    Ref<ParticleSystem> _particleSystem;
    std::shared_ptr<Settings> _settings;
};

}
