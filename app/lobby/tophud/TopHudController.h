// Feeds the top bar from the data managers, and turns its clicks into popups, screens and requests.
#pragma once

#include "app/core/session/SessionModel.h"
#include "app/features/ftue/IFtueManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/lobby/scene/ILobbyStateController.h"
#include "app/lobby/tophud/ITopHudView.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/IStateManager.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/data/StoreDataManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/SmartfoxToClientParser.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Toggle.h"

namespace App {

// As an Owner, it is passed to the subscriptions, waits and loads it starts, which ties their
// callbacks to its lifetime. The lambdas capture this and rely on that tie.
class TopHudController : public ITopHudController, public IInitializable, public Owner {
public:
    // Needs the injected members in place, and must run once: a second run would add a second
    // handler to every click and setting.
    void Initialize() override;
    // The caller gets a reference to the injected view and does not own it.
    ITopHudView& View() const override { return *_view; }

private:
    void LoadCenterButtonsWithLobby();
    void LoadCenterButtons();
    // What place receives is the root of the loaded template, from which the view makes its own
    // copy.
    void LoadButton(std::string_view name, std::function<void(const SceneObject&)> place);
    void WireButtons();
    void WireMenu();
    void WireSwitch(Toggle& toggle, Property<bool>& setting);
    // The action is run by Click, so it should neither play the sound nor hide the menu itself.
    void WireEntry(Button& entry, std::function<void()> action);
    void WirePopupEntry(Button& entry, std::string_view popup);
    void FollowPlayer();

    void OnGameState(GameState state);
    void RefreshProfile();
    void RefreshStoreBonus();
    // Does nothing before the store button has loaded. Otherwise the lock ends by itself, through
    // _storeButtonRelease.
    void LockStoreButton();

    void Click(const std::function<void()>& action); // with its sound; the menu closes
    void OnProfileClick();
    // Silent, unlike OnProfileClick, and reports the analytics event only when the popup is really
    // asked for.
    void OpenProfile();
    void OnStoreClick();
    void OpenStore();
    void OnHomeClick();
    void OnWhatsHotClick();
    void ShowRateUs();

    Injected<IStateManager> _stateManager;
    Injected<ILobbyStateController> _stateController;
    // Its StoreButton stays null until the asset has loaded.
    Injected<ITopHudView> _view;
    Injected<FloatingBalanceManager> _floatingBalanceManager;
    Injected<IBIManager> _biManager;
    Injected<IScreenManager> _screenManager;
    Injected<IPopupManager> _popupManager;
    Injected<IAudioManager> _audioManager;
    Injected<IFtueManager> _ftueManager;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IUserSettingsDataManager> _userSettingsDataManager;
    Injected<ISessionSettingsDataManager> _sessionSettingsDataManager;
    Injected<IStoreDataManager> _storeDataManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<IRequestService> _requestService;
    Injected<SessionModel> _sessionModel;
    Injected<IAddressablesManager> _addressablesManager;
    // Its popups response ends the store button's lock early.
    Injected<SmartfoxToClientParser> _parser;
    Injected<SlotEngineController> _slotEngineController;
    Injected<ILoadingManager> _loadingManager;
    // Asked when the lock ends, not when it begins.
    Injected<PreventMachineExitService> _preventMachineExitService;

    // Holds the wait that gives the store button back after LockStoreButton.
    SerialSubscription _storeButtonRelease;
};

}
