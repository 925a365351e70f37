// Loads the view that serves a provider, and keeps bet, balance, XP and chests in step with the server meanwhile.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/lobby/providers/ProviderResponses.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/IPopupManager.h"

namespace App {

struct ProviderViewLoadingData {
    std::string ViewReference;
    std::vector<std::string> Providers; // in lower case; "fallback" serves those that nobody names
    bool IsLiveGame = false;            // its wins are never held back until the round's end
    float BalanceUpdatingDelay = 0;     // seconds
};

class ProvidersManager : public IProvidersManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    void OpenLiveDealer() override;
    void OpenLiveDealerGame(MachinePtr machine) override;
    void Close() override;
    void GiveUp(std::string_view why); // closes, and tells the player

private:
    void Open(MachinePtr machine, std::string provider);
    Routine LoadProvider();
    void DestroyObject();

    void OnProviderUpdatedProp(const ProviderUpdatedPropsResponse& push);
    void Hold(const ProviderUpdatedPropsResponse& push);
    void ApplyDelayed();
    double ChangeBy(const ProviderUpdatedPropsResponse& push) const;
    void SetHeldAmount(double amount);

    Injected<IStateManager> _stateManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<IPopupManager> _popupManager;
    Injected<RoyalChestsManager> _royalChestsManager;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<IResponseService<ProviderUpdatedPropsResponse>> _updatedProps;
    Injected<IResponseService<ProviderUpdateBalanceResponse>> _updatedBalances;

    std::optional<ProviderViewLoadingData> _viewLoadingData; // from the first tap until the game has closed
    Ref<SceneObject> _providerObject;
    Owner _whileVisiting, _balanceUpdateWaiting;
    TimerHandle _balanceUpdateDelay, _forgetSelection;
    std::optional<ProviderUpdatedPropsResponse> _delayedUpdate;
    bool _betReduced = false;
    double _balanceUpdatingAmount = 0; // what a held push changes, as measured when it came
};

}
