/*
 * Connects the engine, the server's answers and the app's notifications to the session when the
 * component starts, and resets the shared machine state when it is destroyed. Start prepares the
 * handlers, camera and sound first and then subscribes; from there on, most work begins in one of
 * those callbacks. They meet in a few fields: _visit tells whether a seat is held, _unanswered
 * which spin is pending, and _answer how long to wait for the server. The remaining methods are
 * short questions to the engine and the overlay, the choice of speed, and preloading.
 */
#include "app/machine/session/SlotEngineController.h"

#include "app/core/config/ClientsManager.h"
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/session/SessionModel.h"
#include "app/features/inbox/InboxActionStarter.h"
#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/features/tester/TestToolManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/machine/overlay/MachineUI.h"
#include "app/machine/state/IStateManager.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/net/models/AccountResponses.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/SpinSessionBaseResponseService.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/CamerasManager.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/Turns.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace App {

EXPOSE(SlotEngineController, Component, EngineAPI, AnticipationPrefab)

namespace {

constexpr float FastSpins = 2; // times as fast

}

// Defined here because the header only forward-declares many of the injected types, while this
// file includes their definitions.
SlotEngineController::SlotEngineController() = default;
SlotEngineController::~SlotEngineController() = default;

void SlotEngineController::Start() {
    // Not one of Handlers(): it follows the playing flag alone, where the others are given the
    // whole controller.
    RandomWildsHandler.Listen(IsGamePlaying);
    for (auto* handler : Handlers())
        handler->Listen(*this);
    _requestService->SendGetLocalizationData(SelectedLocale);
    EngineAPI->SetPopupCamera(_popupsCamera->Camera());
    Sound.Listen(*EngineAPI);
    _holds.Listen();
    ListenToServer();
    ListenToApp();
    ListenToSpins();
    ListenToEngine();
    ListenToTester();
}

// The lobby's scene ends when the player signs out, also in a machine.
void SlotEngineController::OnDestroy() {
    // Ends the wait first, also without a visit, so that its timeout does not call into a
    // destroyed component.
    _answer.End();
    // The flags below belong to a manager shared with the rest of the app. They are reset only if
    // this session had a visit, and the manager may not be there at all.
    if (_visit == Visit::None || !_slotMachineManager) return;
    _slotMachineManager->IsReelSpinning().Set(false);
    _slotMachineManager->SetAtRest(true);
    _slotMachineManager->IsInMachine().Set(false);
    _slotMachineManager->HideUI().Set(false);
}

// A new feature handler has to be added here to be connected by Start, and the array's size
// changed both here and in the header.
std::array<BaseSlotHandler*, 7> SlotEngineController::Handlers() {
    return {&FreeSpinsHandler, &PickemHandler, &WheelHandler,   &JackpotsHandler,
            &ChoicesHandler,   &RespinHandler, &XofAKindHandler};
}

void SlotEngineController::ListenToServer() {
    Answers<JoinRoomResponse>().Subscribe(*this, [this](const JoinRoomResponse& room) {
        // Rooms that are not for the new engine are answered through the same response and are
        // left alone here.
        if (room.IsNewEngine) OnSeatTaken(room);
    });
    Answers<LocalizationDataResponse>().Subscribe(*this, [this](const LocalizationDataResponse& texts) {
        _hasLocalization = true;
        EngineAPI->SetLocalizationData(Culture::Invariant(), SelectedLocale, *texts.LocalizationJson);
    });
    Answers<LeaveRoomResponse>().Subscribe(*this, [this](const LeaveRoomResponse& left) { OnRoomLeft(left.IsOk); });
    _connection->OnServerExtensionReceived().Subscribe(*this, [this](const ServerClient::Message& message) {
        if (message.command == ServerCommands::KickToLobby) _slotMachineManager->IsInMachine().Set(false);
    });
    // What was asked over a lost connection is not waited for: the machine closes when it is back.
    _connectionState->CurrentConnectionState.Subscribe(*this, [this](ConnectionState state) {
        // Only the wait ends. The request stays in _unanswered, so its bet is still known.
        if (_unanswered && state != ConnectionState::Connected) _answer.End();
        // Answers to leave requests belong to the connection they were sent over, so the count
        // starts anew with each change of state.
        _awaitedLeaveAnswers = 0;
    });
}

void SlotEngineController::ListenToApp() {
    // The state at the time of subscribing is no change, so it is skipped.
    _stateManager->GameCurrentState().Skip(1).Subscribe(*this, &SlotEngineController::OnGameStateChanged);
    // An open machine is left through the game state; one that is still loading has not changed it yet.
    _slotMachineManager->CloseMachine().Subscribe(*this, [this] {
        // Either sign of presence is enough, as the two need not change at the same moment. While
        // the game state still names the machine, nothing is done here and the change of state is
        // what leads out.
        const bool isThere = _visit == Visit::Staying || _slotMachineManager->IsInMachine().Value();
        if (isThere && _stateManager->GameCurrentState().Value() != GameState::VelmoraMachine) LeaveRoom();
    });
    // Either source triggers the same method, which reads both values afresh, so the order in
    // which they change does not matter.
    IsMachineLoaded.Merge(_userSettingsDataManager->SpinSpeed).Subscribe(*this, &SlotEngineController::SetUsualSpeed);
    auto& events = EventsManager::Instance();
    events.Subscribe(NotificationNames::LoadNewMachine, *this, &SlotEngineController::LoadMachine);
    events.Subscribe(NotificationNames::ShowPaytable, *this, &SlotEngineController::ShowPaytable);
    events.Subscribe(NotificationNames::OnRoomKeepAlive, *this, &SlotEngineController::ToggleRoomKeepAlive);
    events.Subscribe(NotificationNames::SetBetIndex, *this, &SlotEngineController::SetBetIndex);
    events.Subscribe(NotificationNames::LowerToValidBet, *this, &SlotEngineController::LowerToValidBet);
    events.Subscribe(NotificationNames::SpinInMachine, *this, &SlotEngineController::SpinClck);
}

// A machine begins at the normal one.
void SlotEngineController::SetUsualSpeed() {
    // With fast spins chosen, the speed is 1 while the machine loads, 2 once it is loaded, and 1
    // again when it is no longer loaded.
    const bool isFast = IsMachineLoaded.Value() && _userSettingsDataManager->SpinSpeed.Value();
    EngineAPI->SetTurboSpeed(isFast ? FastSpins : 1);
}

SlotEngine::SlotEngineAPI& SlotEngineController::SlotEngineAPI() const {
    return *EngineAPI;
}

MachineUI* SlotEngineController::MachineUI() const {
    return _machineUIController->UI();
}

bool SlotEngineController::UIVisible() const {
    // The overlay is null until it is loaded, so the pointer is tested before its object.
    return MachineUI() && MachineUI()->Object().IsActive();
}

bool SlotEngineController::IsWinAnimating() const {
    return EngineAPI->IsWinAnimating();
}

void SlotEngineController::PreloadMachine(const std::string& machine, std::function<void(float)> onProgress) {
    // The callback outlives this call, so it keeps its own copies of the name and of onProgress.
    EngineAPI->PreloadMachine(machine, Bound(*this, [this, machine, onProgress](float progress) {
                                  if (onProgress) onProgress(progress);
                                  // Progress is in percent: 99.5 only informs the caller, 100 also
                                  // marks the machine as downloaded, whether or not a caller
                                  // listens.
                                  if (progress >= 100) _machineDownloadManager->MarkAsDownloaded(machine);
                              }));
}

// Its button closes the machine. Without a connection the player is told about that instead.
void SlotEngineController::ShowRefreshPopup() {
    if (_connectionState->IsConnected())
        _popupManager->ShowOops("Looks like something went wrong...\nLet's try freshening up!", "Refresh");
}

}
