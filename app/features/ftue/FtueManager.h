// Walks a new player from the lobby into a machine and through the first spins: whenever a state is reported, the
// first step that is ready for it runs.
#pragma once

#include "app/features/ftue/FtueRepository.h"
#include "app/features/ftue/FtueTutorialStepHandler.h"
#include "app/features/ftue/IFtueManager.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

namespace App {

class FtueView;
class IAddressablesManager;
class ILobbyManager;
class ILoginManager;
class IPopupManager;
class IRequestService;
class ISlotMachineManager;
class SlotEngineController;
struct IBetsDataManager;

class FtueManager : public IFtueManager, public IInitializable, public IDisposable, public Owner {
public:
    FtueManager();
    ~FtueManager() override;
    void Initialize() override; // goes on with one that has begun on this device
    void Dispose() override;
    // Before the login: one that brings texts begins the experience. The game itself does not call it.
    void Start();

    bool IsActive() const override { return FirstPending(); }
    const std::optional<FtueServerData>& ServerData() const { return _repository.Data().ServerData; }
    std::string TextOf(std::string_view key, std::string_view fallback) const; // by the name of the server's text
    double MaxBet() const;
    FtueView* View() const; // none until it is loaded
    static bool IsAcceptablePopup(std::string_view popup);

    void ProcessState(FtueStateType state, App::SlotEngineController* machine = nullptr);
    void CompleteActiveStep();
    void CompleteStep(const FtueStepData& step);
    void LogBi(const std::optional<FtueBiEventData>& event);

    Ref<App::SlotEngineController> SlotEngineController;

private:
    const std::vector<FtueStepData>& Steps() const;
    const FtueStepData* FirstPending() const;
    bool IsReady(const FtueStepData& step) const;
    void Load();
    void OnViewLoaded(const Template& view);
    void OnInMachine(bool isInMachine);
    void StartStep(const FtueStepData& step);
    void ShowPopup(const FtueStepData& step);
    void GoTo(FtueStateType state);
    void Finish();
    void SetSlotUiRaycasterActive(bool active);

    FtueRepository _repository;
    mutable Asset<FtueConfig> _config;
    Ref<Component> _view;
    FtueTutorialStepHandler _tutorialHandler{*this};
    const FtueStepData* _activeStep = nullptr;
    FtueStateType _currentState = FtueStateType::Lobby;
    bool _isStarted = false, _isLoading = false, _isSlotUiRaycasterActive = true;
    TimerHandle _keepAlive;

    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<ILoginManager> _loginManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IPopupManager> _popupManager;
    Injected<IRequestService> _requestService;
    Injected<IBIManager> _biManager;
    Injected<IBetsDataManager> _betsDataManager;
    Injected<Container> _services;
};

}
