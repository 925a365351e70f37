// Loads the bottom bar in the form that the login asks for, keeps its buttons in step with their features, and turns
// taps into popups and screens.
#pragma once

#include "app/lobby/bottomhud/IBottomHudController.h"
#include "app/lobby/scene/ILobbyStateController.h"
#include "runtime/streams/Container.h"

namespace App {

// Names are enough here, since the class uses these types only as parameters and inside Injected;
// the source file includes the definitions.
class BottomHudButton;
class IAddressablesManager;
class IAudioManager;
class IBIManager;
class IBlastManager;
struct IConfigsManager;
struct IDailyRushDataManager;
struct IDailySpinDataManager;
class IFtueManager;
class ILoadingManager;
class ILobbyMachinesController;
struct ILotteryController;
class IPlayerProfileManager;
class IPopupManager;
class IProvidersManager;
class IRequestService;
class IScreenManager;
class IStateManager;
struct LobbyConfig;
class RoyalChestsManager;

// Nothing is loaded until Initialize subscribes. The view is made later, when its template
// arrives, so View() may be empty until then.
class BottomHudController : public IBottomHudController, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    // Also its own retry after a failure. Each call cancels the one before it.
    void LoadView(bool hasRoyalChests);
    void MakeView(const SceneObject& original);
    void WireButtons();
    // For use while a view is being wired: the subscription ends with that view.
    void Wire(BottomHudButton& button, std::function<void()> action);
    void FollowLottery();
    void FollowBlast();
    void FollowWheel();
    // Takes seconds, unlike StartWheelCountdown, and uses View() unchecked, so it may only be
    // called from something that ends with the view.
    void OnBlastTimer(int64_t seconds);
    // Zero or less means that a spin is ready now, and then no timer is started.
    void StartWheelCountdown(int64_t milliseconds);
    void SetDailyWheelActive(bool available);
    void OnLobbyType(LobbyType type);

    Injected<Container> _diContainer;
    Injected<BottomHudViewContainer> _bottomHudViewContainer;
    Injected<LobbyConfig> _lobbyConfig;
    Injected<ILobbyStateController> _stateController;
    Injected<ILobbyMachinesController> _lobbyMachinesController;
    Injected<IStateManager> _stateManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IPopupManager> _popupManager;
    Injected<IScreenManager> _screenManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<IAudioManager> _audioManager;
    Injected<IBIManager> _biManager;
    Injected<IRequestService> _requestService;
    Injected<IConfigsManager> _configsManager;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IProvidersManager> _providersManager;
    Injected<IFtueManager> _ftueManager;
    Injected<IDailyRushDataManager> _dailyRushDataManager;
    Injected<IDailySpinDataManager> _dailySpinDataManager;
    Injected<ILotteryController> _lotteryController;
    Injected<IBlastManager> _blastManager;
    Injected<RoyalChestsManager> _royalChestsManager;

    // Kept apart because a new choice must cancel the pending load at once, while the present view
    // keeps working until its successor is there.
    Owner _loading, _whileViewed; // what waits for the next view, and what feeds the present one
    // Both timers belong to _whileViewed; the handles serve to stop one early before it is started
    // anew.
    TimerHandle _wheelTimer, _blastTimerShown;
    // Not reset with a new view, so a reload doesn't by itself bring the countdown back.
    int64_t _lastTimeBlastTimerShown = 0; // seconds left then
};

}
