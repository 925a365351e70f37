/*
 * Leads a new player through the configured steps, one at a time. A login brings the server's
 * data, Load fetches the view, and ProcessState starts the first step that is ready in the state
 * it is given. A completed step is recorded in the repository and may have the same state
 * processed again. When none is left, Finish sends the fairy off and gives the slot's UI back. The
 * login is held by a wait object until the view is there, has failed to load, or is not needed.
 */
#include "app/features/ftue/FtueManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "app/features/ftue/FtueView.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/overlay/MachineUI.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/login/ILoginManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/core/Repeat.h"
#include "runtime/templates/Template.h"

namespace App {

REGISTER_SERVICE(App, FtueManager, FtueManager, IFtueManager)

namespace {

constexpr std::string_view WaitObject = "FtueManager", WelcomePopup = "FtueWelcomeBonus";
constexpr double KeepAliveInterval = 5; // seconds
constexpr Vec2 FairysWayOut{4000, 540};
constexpr float FlyOutSeconds = 10;

using Texts = FtueServerData;
// Ties the keys of the config to the server's fields; a key without a row here gets the fallback
// text.
constexpr std::pair<std::string_view, std::string Texts::*> TextsByName[] = {
    {"BonusTextOne", &Texts::BonusTextOne},   {"BonusTextTwo", &Texts::BonusTextTwo},
    {"FocusTextOne", &Texts::FocusTextOne},   {"FocusTextTwo", &Texts::FocusTextTwo},
    {"UnlockBetText", &Texts::UnlockBetText}, {"FocusBetText", &Texts::FocusBetText},
    {"ThirdSpinText", &Texts::ThirdSpinText}, {"EndTutorialText", &Texts::EndTutorialText}};

}

FtueManager::FtueManager() = default;
FtueManager::~FtueManager() = default;

void FtueManager::Initialize() {
    if (IsActive()) Start();
}

void FtueManager::Dispose() {
    // The view is kept alive across scenes, so no scene change removes it.
    if (_view) _view->Object().DestroyNow();
}

void FtueManager::Start() {
    // A second call would register the wait object and the subscriptions twice.
    if (std::exchange(_isStarted, true)) return;
    _loginManager->RegisterWaitObject(WaitObject);
    _loginResponses->OnReceived().Subscribe(*this, [this](const ZoneLoginResponse& login) {
        // A login without FTUE data leaves the repository as it was, and Load decides by IsActive.
        if (login.FtueData) _repository.StartOver(login.FtueData);
        Load();
    });
    _slotMachineManager->IsInMachine().Skip(1).Subscribe(*this, &FtueManager::OnInMachine);
}

void FtueManager::Load() {
    // Each way out has to release the wait object, or the login would go on waiting: here, in
    // giveUp or in OnViewLoaded. A repeated call returns below without doing so, as the first one
    // takes care of it.
    if (!IsActive()) {
        Log::Info("FTUE is not active");
        return _loginManager->UnRegisterWaitObject(WaitObject);
    }
    if (std::exchange(_isLoading, true)) return;
    _addressablesManager->DownloadBundle(WelcomePopup);
    auto giveUp = [this](const AsyncError&) { // the game is played without it
        _repository.StartOver({});
        _loginManager->UnRegisterWaitObject(WaitObject);
        Completed.Execute();
    };
    _addressablesManager->GetViewAsset("FtueView")
        .Then(
            *this, [this](const Asset<Template>& view) { OnViewLoaded(*view); }, giveUp);
}

void FtueManager::OnViewLoaded(const Template& view) {
    _view = Instantiate(view, {.container = _services.Get()}).Get<FtueView>();
    Scene::KeepAlive(_view->Object());
    // Bound to the view and not to the manager, so the subscription ends with the object it
    // switches.
    _slotMachineManager->IsInFreeSpins().Skip(1).Subscribe(
        *_view, [this](bool isInFreeSpins) { _view->Object().SetActive(!isInFreeSpins); });
    _loginManager->UnRegisterWaitObject(WaitObject);
}

void FtueManager::OnInMachine(bool isInMachine) {
    // Stopped on each change, so that entering again can't leave two repeats running.
    _keepAlive.Stop();
    if (isInMachine && IsActive())
        _keepAlive = Repeat(
            *this, KeepAliveInterval, [this] { _requestService->SendRoomKeepAlive(); }, TimeKind::Real);
    // Leaving the machine breaks off a tutorial without completing it, so it stays pending and can
    // start again. Popup and action steps are left alone.
    if (isInMachine || !_view || !_activeStep || _activeStep->Type != FtueStepType::Tutorial) return;
    _tutorialHandler.Abort();
    _activeStep = nullptr;
    After(*this, 0, [this] { ProcessState(FtueStateType::Lobby); });
}

FtueView* FtueManager::View() const {
    return static_cast<FtueView*>(_view.Get());
}

std::string FtueManager::TextOf(std::string_view key, std::string_view fallback) const {
    for (auto& [name, text] : TextsByName)
        if (name == key && ServerData() && !(*ServerData().*text).empty()) return *ServerData().*text;
    return std::string(fallback);
}

double FtueManager::MaxBet() const {
    const auto& bets = _betsDataManager->Bets.Value();
    // Takes the last bet for the highest, which relies on an ascending list.
    return bets.empty() ? 0 : bets.back();
}

bool FtueManager::IsAcceptablePopup(std::string_view popup) {
    return popup == WelcomePopup || popup == "LevelUpPopup" || popup == "ReconnectionPopup";
}

const std::vector<FtueStepData>& FtueManager::Steps() const {
    // Loaded at first use and then kept. _activeStep and the delayed callbacks point into this
    // list, so it must not be replaced while they are in use.
    if (!_config) _config = Assets::LoadNow<FtueConfig>("Configs/FtueConfig");
    return _config->Steps;
}

// Goes by the config's order alone and ignores state and required steps, unlike IsReady.
const FtueStepData* FtueManager::FirstPending() const {
    if (!ServerData()) return nullptr;
    for (auto& step : Steps())
        if (!_repository.IsStepCompleted(step.ID)) return &step;
    return nullptr;
}

bool FtueManager::IsReady(const FtueStepData& step) const {
    auto isCompleted = [this](FtueId id) { return _repository.IsStepCompleted(id); };
    // An empty list of required steps counts as fulfilled.
    return !isCompleted(step.ID) && step.State == _currentState &&
           std::all_of(step.ShouldHaveCompletedIds.begin(), step.ShouldHaveCompletedIds.end(), isCompleted);
}

void FtueManager::ProcessState(FtueStateType state, App::SlotEngineController* machine) {
    // A state that arrives during a step is dropped, not queued.
    if (!ServerData() || _activeStep) return;
    // Stored before the wait for the view, since the repeated call comes without the machine.
    if (machine) SlotEngineController = machine;
    if (!_view) // the lobby has not waited for it
        return void(When(
            *this, [this] { return bool(_view); }, [this, state] { ProcessState(state); }));
    SetSlotUiRaycasterActive(false);
    _currentState = state;
    InnerLog(*this, "FTUE state - {}", EnumName(state));
    for (auto& step : Steps())
        if (IsReady(step)) return StartStep(step);
    const FtueStepData* next = FirstPending();
    if (!next) return Finish();
    // The next step exists but can't start here. Without the flag nothing happens until another
    // state arrives.
    if (next->ForceToGoToState) GoTo(next->State);
}

void FtueManager::StartStep(const FtueStepData& step) {
    InnerLog(*this, "FTUE step - {}", EnumName(step.ID));
    // Set before the step runs, because an action completes within the switch; set afterwards, it
    // would leave a finished step active and block all later ones.
    _activeStep = &step;
    switch (step.Type) {
    case FtueStepType::Tutorial:
        _tutorialHandler.Process(step);
        break;
    case FtueStepType::Popup:
        After(*this, 0, [this, &step] { ShowPopup(step); });
        break;
    case FtueStepType::Action:
        if (step.ActionType == FtueActionType::OpenFirstSlot) _slotMachineManager->EnterIntoFirstMachine();
        CompleteStep(step);
    }
    LogBi(step.StartBiEventData);
}

void FtueManager::ShowPopup(const FtueStepData& step) {
    auto settings = std::make_shared<PopupSettings>();
    settings->OnHide = Bound(*this, [this, &step] {
        // A popup may close after its step has ended, and must not complete the one that has
        // followed.
        if (step.CompleteOnPopupClose && _activeStep == &step) CompleteStep(step);
    });
    _popupManager->ShowPopup(step.Popup, settings);
}

void FtueManager::CompleteActiveStep() {
    if (_activeStep) CompleteStep(*_activeStep);
}

void FtueManager::CompleteStep(const FtueStepData& step) {
    // Cleared, and the step recorded, before the state is processed again; otherwise ProcessState
    // would return at once or find the same step ready.
    _activeStep = nullptr;
    _repository.CompleteStep(step.ID);
    if (step.OnCompleteGoToNextStep) After(*this, 0, [this] { ProcessState(_currentState); });
    LogBi(step.CompleteBiEventData);
}

void FtueManager::GoTo(FtueStateType state) {
    // Each state other than Lobby belongs to a machine, so SpinEnd, for example, leads into the
    // first one.
    if (state == FtueStateType::Lobby) return _lobbyManager->PrepareAndGoToLobby(true);
    After(*this, 0, [this] { _slotMachineManager->EnterIntoFirstMachine(); });
}

void FtueManager::Finish() {
    Completed.Execute();
    _keepAlive.Stop();
    // A visible fairy first flies out, and the view is switched off when she arrives; a hidden one
    // needs no wait. The slot's UI is freed at once in both cases.
    if (FtueFairy& fairy = View()->Fairy(); fairy.Object().IsActive())
        fairy.MoveToPosition(
            FairysWayOut, {}, false, [this] { View()->SetActive(false); }, FlyOutSeconds);
    else
        View()->SetActive(false);
    SetSlotUiRaycasterActive(true);
}

void FtueManager::LogBi(const std::optional<FtueBiEventData>& event) {
    if (!event) return;
    InnerLog(*this, "BI Event Log - {}", event->Action);
    _biManager->SendBIEvent(event->Action, event->Trigger, event->TriggerType, false);
}

void FtueManager::SetSlotUiRaycasterActive(bool active) {
    // No search when nothing would change. If there is no overlay yet, the flag keeps its old
    // value, so the next call tries again.
    auto* overlay = active == _isSlotUiRaycasterActive ? nullptr : Scene::FindByType<UIManager>(true);
    if (!overlay) return;
    for (Canvas* canvas : overlay->Object().GetAllInChildren<Canvas>(true))
        if (canvas->Object().Name() != "CanvasPredefinedSpinsTool") canvas->SetRaycaster(active);
    _isSlotUiRaycasterActive = active;
}

}
