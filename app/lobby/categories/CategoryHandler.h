// Builds one category's strip, and answers a tap on its tiles: downloads the machine if need be, then opens it.
#pragma once

#include "app/features/lottery/ILotteryController.h"
#include "app/features/lottery/ILotteryDataManager.h"
#include "app/lobby/categories/CategoryPanel.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/lobby/tiles/SEMachineItem.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/ui/assets/IAssetsCacheManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "app/ui/stage/Covers.h"

namespace App {

class CategoryHandler : public Owner {
public:
    void Init(CategoryPanel& panel, const LobbyData& data);
    SEMachineItem* FirstMachine() const;
    SEMachineItem* FindMachine(int64_t id) const; // its first tile, or none

    void OnSeMachineClick(SEMachineItem& tile); // does not ask whether it is locked
    void OnClickToGame(SEMachineItem& tile);    // as soon as no screen or popup is in the way

private:
    const std::vector<Ref<SEMachineItem>>& Tiles() const { return _panel->SeMachinesContainer->Items(); }
    void InitLotteryMachines(bool active);
    bool IsLotteryMachine(const MachineData& machine) const;
    void Open(SEMachineItem& tile);

    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IBIManager> _biManager;
    Injected<IMachineDownloadManager> _machineDownloadManager;
    Injected<ILotteryDataManager> _lotteryDataManager;
    Injected<IAssetsCacheManager> _assetsCacheManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<IAudioManager> _audioManager;
    Injected<LobbyConfig> _lobbyConfig;
    Injected<IPopupManager> _popupManager;
    Injected<IScreenManager> _screenManager;
    Injected<Covers> _covers;
    Injected<ILotteryController> _lotteryController;
    Injected<IProvidersManager> _providersManager;

    Ref<CategoryPanel> _panel;
    SerialSubscription _lotteryPool;
    RoutineHandle _opening; // of the tile that was tapped last
};

}
