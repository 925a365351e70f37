// A tray of chests: it starts and counts their timers, opens them and collects. The lobby's and the machine's work side
// by side on the manager's chests.
#pragma once

#include "app/features/royalchests/RoyalChestsViews.h"

namespace App {

class FloatingBalanceManager;
class IBalanceManager;
class IPopupManager;
class IProvidersManager;
class ISlotMachineManager;
class RoyalChestsOpenPopup;

class RoyalChestsTrayController : public Owner {
public:
    void UpdateAllChests();
    // The popups of several come one after the other.
    void OpenChest(const SharedChest& chest, std::function<void()> onRefused = nullptr);
    void ShowOpenPopup(double rewardAmount, const RoyalChestData& chest, std::function<void()> onFinished = nullptr);

protected:
    void Attach(RoyalChestsTrayView& view); // once the manager is configured
    void Detach();

    Injected<RoyalChestsManager> _manager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IRequestService> _requestService;
    Injected<ISlotMachineManager> _slotMachineManager;
    std::vector<Ref<RoyalChestUiView>> ChestUiViews; // by slot
    Owner _whileAttached;

private:
    struct Prize {
        double amount;
        std::string chestId;
        std::function<void()> onFinished;
    };

    SharedChest ShownChest(int slot) const; // none also while it is not accepted
    void ClearAndCreateCutoutViews();
    void OnSlotChanged(int slot, const SharedChest& previous);
    void SetupChest(int slot, const SharedChest& previous);
    void LoadChest(const RoyalChestData& chest, Owner& owner,
                   std::function<void(const Template&, const RoyalChestPrefabTypeSetting&)> onLoaded);
    void UpdateChestUiElementVisibility(int slot);
    void ApplyLook(int slot);
    void UpdateButtonStates(int slot);
    void SetupChestTimer(int slot);
    void OnChestTimerFinished(int slot);
    void OnChestActivateButtonClick(int slot);
    void OnChestCollectButtonClick(int slot);
    void PlayOpening(RoyalChestsOpenPopup& popup, const Prize& prize);
    void OnOpenPopupCollectButtonClick(RoyalChestsOpenPopup& popup, const Prize& prize);
    void OnCollected(RoyalChestsOpenPopup& popup, const Prize& prize);
    void CloseOpenPopup(RoyalChestsOpenPopup& popup, const Prize& prize);
    void OpensInfo(Button& button);

    Injected<IPopupManager> _popupManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<FloatingBalanceManager> _floatingBalanceManager;
    Ref<RoyalChestsTrayView> _tray;
    std::map<std::string, SerialSubscription> _openWaits; // for answers, by the chest's id
};

class RoyalChestsLobbyTrayController : public RoyalChestsTrayController {
public:
    void ManuallyInitialize(RoyalChestsTrayView& view); // when the bottom bar has made it

private:
    Injected<IProvidersManager> _providersManager;
};

// Finishes what the server says was left half-way, for both trays.
class RoyalChestsRecovery : public IRecovery, public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override { _recoveryManager->Register(*this); }
    void Dispose() override { _recoveryManager->Unregister(*this); }

    IRecoverDataService* RecoveryDataService() override { return &*_manager; }
    bool RecoverOnReconnection() const override { return false; }
    void Recover(const std::shared_ptr<IRecoverable>& recoverable) override;
    void Disconnected() override;

private:
    Injected<RoyalChestsManager> _manager;
    Injected<IRecoveryManager> _recoveryManager;
    Injected<IRequestService> _requestService;
    Injected<IPopupManager> _popupManager;
    SerialSubscription _acceptWait;
};

}
