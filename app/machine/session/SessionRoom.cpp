// One visit to a machine: the seat in its room, the engine's load, a round that was left open, and the way out.
#include "app/core/config/ClientsManager.h"
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/session/SessionModel.h"
#include "app/features/crm/CrmTrigger.h"
#include "app/features/inbox/InboxActionStarter.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/overlay/MachineUI.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/IStateManager.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/models/SpinSessionResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/stage/CamerasManager.h"
#include "app/ui/stage/Covers.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"

namespace App {

namespace {

constexpr double LeavePatience = 3; // seconds; the lobby is on the screen meanwhile

std::vector<std::string> EngineResultsOf(const std::vector<std::string>& answers) {
    std::vector<std::string> results;
    for (auto& answer : answers)
        results.push_back(FromJson<SpinSessionResponse>(Json::Parse(answer)).RawEngineData);
    return results;
}

}

// --- coming

void SlotEngineController::LoadMachine(const MachinePtr& machine) {
    Log::Info("LoadMachine - machineToLoad: {}, Machine Id: {}", machine->ClientName, machine->Id);
    auto request = std::make_shared<SlotEngine::SDF::SpinRequestData>();
    request->httpType = SlotEngine::SDF::HTTPType::POST;
    if (auto& client = _clientsManager->Current) request->baseResourcePath = client->SE_SDFPath;
    EngineAPI->InitSdf(Bound(*this,
                             [this](const SlotEngine::SDF::SpinRequestData& data) {
                                 Runtime::StartRoutine(_whileStaying, Process(data, _isVerifyingBet));
                             }),
                       request);
    machineToLoad = machine->ClientName;
    machineId = machine->Id;
    if (std::exchange(_visit, Visit::Staying) == Visit::Leaving)
        _balanceManager->CatchUp(); // as the end of that visit would have done
    _slotMachineManager->IsMachineLoading = true;
    if (!_hasLocalization) _requestService->SendGetLocalizationData(SelectedLocale);
    _requestService->SendJoinRoomExtensionRequest(int32_t(machineId),
                                                  std::exchange(_inboxActionStarter->RequestedMachineMessageId, {}));
    loadStartTime = Time::Now();
    _answer.Begin([this] { OnLoadMachineFailed(); }, AnswerPatience);
    _slotMachineManager->MachineScreenLoaded();
    _requestService->GetDailyAndGoldRush();
    _requestService->GetChaserBonus();
}

void SlotEngineController::OnSeatTaken(const JoinRoomResponse& room) {
    if (_visit != Visit::Staying) return;
    if (_slotMachineManager->IsSeatTaken().Value()) {
        Log::Info("Seat already taken!");
        if (!_unanswered) return;
        _balanceManager->CatchUp(); // the server may have played the one that the old connection has lost
        return SendSpinRequest();
    }
    // Answers keep their order: this seat was an earlier visit's, unless the answer about that one's end has gone lost.
    if (_awaitedLeaveAnswers > 0) {
        _doubtfulSeat.Stop();
        _doubtfulSeat = After(_whileStaying, LeavePatience, [this, room] {
            _awaitedLeaveAnswers = 0;
            OnSeatTaken(room);
        });
        return;
    }
    _answer.End();
    for (auto& spin : room.PredefinedSpins)
        predefinedSpinNames.push_back(spin.Name);
    _slotMachineManager->IsMachineLoading = false;
    _requestService->SendExtensionRequest(ServerCommands::RoomStatus);
    _slotMachineModel->UserSeatIndex = room.PlayerSeatId;
    if (!room.GameStateJson.empty()) EngineAPI->SetGameState(room.GameStateJson);
    EngineAPI->SetCamera(_camerasManager->View->MainCamera.Get(), false);

    IsRecoveryData.Set(room.RecoveryData && !room.RecoveryData->RecoveryRawData.empty());
    IsReadyToCollect.Set(room.RecoveryData && room.RecoveryData->IsReadyToCollect);
    EngineAPI->configureMachineCallback =
        Bound(*this, [this, recovery = room.RecoveryData](std::function<void()> goOn) {
            Configure(recovery, std::move(goOn));
        });
    EngineAPI->machineLoadedCallback = Bound(*this, &SlotEngineController::ShowMachine);
    EngineAPI->loadMachineFailedCallback = Bound(*this, &SlotEngineController::OnLoadMachineFailed);
    EngineAPI->exitedSlotCallback = [] { Log::Info("exitedSlotCallBack."); };
    _slotMachineManager->SeatTaken();
    auto& [global, theme, format] = room.GlobalConfig;
    EngineAPI->LoadMachine(machineToLoad, room.SlotConfig, {global, theme, format});
}

void SlotEngineController::Configure(const std::optional<JoinRoomResponse_RecoveryData>& recovery,
                                     std::function<void()> goOn) {
    _slotMachineManager->MachineReady();
    Sound.ToggleMusic();
    Sound.ToggleSoundFX();
    EngineAPI->OverrideMusicVolumeWhenNotSpinning(true);
    UpdateEngineBalance();
    EngineAPI->SetBetIndexAndBetSteps(std::numeric_limits<int32_t>::max(), BetSteps());
    if (IsRecoveryData.Value()) _preventMachineExitService->CanExitMachine.Set(IsReadyToCollect.Value());
    _slotMachineManager->ConfigureMachine().First().Subscribe(_whileStaying, [this, recovery, goOn] {
        EngineAPI->SetBetIndex(_betsDataManager->RecommendedBetIndex); // the player is about to see it
        if (IsRecoveryData.Value())
            Recover(*recovery, goOn);
        else
            goOn();
        if (recovery && recovery->IsReadyToCollect) HoldWin(recovery->TotalWon);
    });
}

void SlotEngineController::Recover(const JoinRoomResponse_RecoveryData& recovery, std::function<void()> goOn) {
    SlotEngine::RecoveryData round{{}, recovery.ChoiceSelectedIndex, recovery.IsReadyToCollect};
    try {
        round.recoveryRawData = EngineResultsOf(recovery.RecoveryRawData);
    } catch (const JsonError& error) {
        Log::Error("The unfinished round cannot be read: {}", error.what());
    }
    EngineAPI->RecoverMachine(std::move(goOn), round, {{SfsResultKey, recovery.RecoveryRawData.front()}}, 0);
    if (EngineAPI->HasRecoveryFailed()) { // unshown, its win is paid all the same, and it blocks the machine no longer
        _requestService->CollectSpinBonus(machineToLoad);
        return OnLoadMachineFailed();
    }
    if (recovery.IsReadyToCollect) return IsRecoveryData.Set(false); // nothing is replayed: the next spin is a new one
    if (!EngineAPI->HasRecovered()) return _preventMachineExitService->CanExitMachine.Set(true);
    SetGamePlaying(true); // also while its first choice waits: nothing opens over that
    if (recovery.TotalPlayed > 0 || recovery.ChoiceSelectedIndex != 0) FreeSpinsHandler.IsInFreeSpins.Set(true);
}

void SlotEngineController::ShowMachine() {
    _requestService->SendGetPopupsRequest(EnumName(CrmTrigger::enter_slot_machine));
    EngineAPI->SetUseAPIVerification(true);
    MachineUI()->PDSManager->Object().SetActive(false);
    EngineAPI->SetBetIndex(_betsDataManager->RecommendedBetIndex);
    _selectedBetValue = EngineAPI->GetSelectedBet().bet;
    EngineAPI->SetFastAutoSpinEnabled(true);
    MachineUI()->Object().SetActive(true);
    EventsManager::Instance().Publish(AudioConstants::StopMusic, true);
    EventsManager::Instance().Publish(AudioConstants::StopLobbySound, true);
    _sessionSettingsDataManager->SkipLobbyIntoMachine.Set(false);
    Log::Info("Machine {} load time: {:.2f} seconds", machineToLoad, Time::Now() - loadStartTime);
    IsMachineLoaded.Set(true);
}

void SlotEngineController::OnLoadMachineFailed() {
    _slotMachineManager->CloseMachine().Execute();
    ShowRefreshPopup();
}

// --- going

void SlotEngineController::OnGameStateChanged() {
    _holds.ForgetCalls();
    if (_stateManager->GamePreviousState() == GameState::VelmoraMachine && _visit != Visit::None) LeaveRoom();
}

// The machine goes at once: it must not play on below the lobby.
void SlotEngineController::LeaveRoom() {
    if (std::exchange(_visit, Visit::Leaving) == Visit::Leaving) return;
    TakeDownMachine();
    _requestService->LeaveRoom();
    ++_awaitedLeaveAnswers;
    _answer.Begin([this] { CloseMachine(); }, LeavePatience);
}

void SlotEngineController::OnRoomLeft(bool isOk) {
    Log::Info("{}", isOk ? "Left room with status ok" : "Left room with error");
    _awaitedLeaveAnswers = std::max(_awaitedLeaveAnswers - 1, 0); // others leave the room too
    _doubtfulSeat.Stop();
    // Before the seat is taken, it is about an earlier visit.
    if (_visit == Visit::Leaving || _slotMachineManager->IsSeatTaken().Value()) CloseMachine();
}

void SlotEngineController::CloseMachine() {
    if (std::exchange(_visit, Visit::None) == Visit::Staying) TakeDownMachine();
    _answer.End();
    _slotMachineManager->IsInMachine().Set(false);
    _requestService->GetPromoBoxes();
    // The lobby's offers would take the place of the next game's.
    const bool isTableNext = _stateManager->GameCurrentState().Value() == GameState::ProviderMachine;
    if (!isTableNext && !_covers->Has({CoverKind::Loading}))
        _requestService->SendGetPopupsRequest(EnumName(CrmTrigger::enter_lobby_exit_slot));
    _balanceManager->CatchUp(); // the server has paid what was left unseen
    // Somebody else has left the room, and nothing is there to play any more.
    if (_stateManager->GameCurrentState().Value() == GameState::VelmoraMachine)
        _slotMachineManager->CloseMachine().Execute();
}

// A win that is held, and a choice that was made, come back with the next seat at this machine.
void SlotEngineController::TakeDownMachine() {
    _whileStaying.EndOwned();
    _answer.End();
    _unanswered.reset();
    _winTypeOverride.reset();
    _spinUntilFeature = false;
    predefinedSpinNames.clear();
    IsMachineLoaded.Set(false);
    IsReadyToCollect.Set(false);
    BonusWinAmount.Set(0);
    IsAutoSpin.Set(false);
    SetGamePlaying(false);
    SetReelSpinning(false);
    _slotMachineManager->HideUI().Set(false);
    CollectionDictionary.Set(nullptr);
    _anticipation.CleanUp();
    _collections.CleanUp();
    RandomWildsHandler.CleanUp();
    for (auto* handler : Handlers())
        handler->CleanUp();
    EngineAPI->SetIsAutoSpin(false);
    EngineAPI->UnloadAllMachines();
    _slotMachineManager->SetAtRest(true);
    EventsManager::Instance().Publish(NotificationNames::CleanSocialPanel);
    if (auto* overlay = MachineUI()) {
        overlay->Object().SetActive(false);
        overlay->PDSManager->ClearTool();
    }
}

}
