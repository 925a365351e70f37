// Owns the loading view and the crown.
#pragma once

#include "app/core/session/SessionModel.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/loading/LoadingViews.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/LastingView.h"

#include <map>

namespace App {

// Holds the state of the loading view and of the crown, each with its own cover and handles. What
// belongs to one loading view is owned by _request, so HideLoading can end it without touching the
// crown, whose work is owned by the manager itself. Dispose only has to hide the loading view.
class LoadingManager : public ILoadingManager, public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override;
    void Dispose() override { HideLoading(); }

    using ILoadingManager::ShowLoading;
    void ShowLoading(ShowSettings settings) override;
    void PreloadSlotLoadingBg(std::string_view clientName = {}) override;
    void FillToMaxProgress(float maxProgress, float seconds, std::function<void()> onComplete = nullptr) override;
    void HideLoading() override;

    void DisplayCrownLoading(std::string_view source = {}) override;
    void RemoveCrownLoading(std::string_view source = {}) override;

private:
    struct LoadingBgSprite {
        bool Exists = true; // until it is known that there is none
        Asset<Runtime::Sprite> Sprite;
    };

    Routine Show(ShowSettings settings);
    const LoadingViewData* FindView(LoadingViewType type) const;
    void CreateView(const Template& original, Asset<Sprite> background);
    Routine LoadCrown(std::string source);
    void ShowCrown(const std::string& source);

    Injected<Container> _diContainer;
    Injected<const LoadingConfig> _loadingConfig;
    Injected<IAudioManager> _audioManager;
    Injected<SlotMachineModel> _slotMachineModel;
    Injected<IAddressablesManager> _addressablesManager;

    Cover _loadingCover, _crownCover;
    // True from ShowLoading to HideLoading, and so earlier than Visible, which waits for the view.
    bool _isLoading = false;
    Owner _request; // what the view that is asked for waits for, and its fills
    TweenHandle _fill;
    TimerHandle _fillToCome; // asked for before the view was there
    // By the machine's client name. The pointers are shared because load callbacks keep their
    // entry after HideLoading has erased it from the map.
    std::map<std::string, std::shared_ptr<LoadingBgSprite>> _loadedSlotLoadingBgs;
    std::string _currentMachineName;

    // Requests less removals, never below zero. It can be above zero while _crown does not exist
    // yet.
    int _crownLoadingShowCounter = 0;
    LastingView<CrownLoaderView> _crown;
    // Tells whether a load is running, so that several requests start only one.
    RoutineHandle _crownLoad;
    TimerHandle _crownTimeout;
};

}
