/*
 * Takes a machine from request to play: LoadMachine opens it, ignores the request or switches, and
 * the session's steps then push the loading bar until OnOpened. _opening owns the timers and
 * callbacks of the current load; dropping it ends them, and null means that no load runs. This
 * class sets IsInMachine to true but never to false: it waits for that change, and OnLeft then
 * clears the state.
 */
#include "app/machine/SlotMachineManager.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/session/SessionModel.h"
#include "app/core/start/Services.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/ui/loading/ILoadingManager.h"
#include "engine/core/result/SpinResult.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, SlotMachineManager, ISlotMachineManager)

namespace {

constexpr int LongestMinLoadTime = 60; // seconds; the loading view has no way out
constexpr float ShortestFill = 0.3f;
constexpr float ConfigureAhead = 0.2f, ShortestConfigureWait = 0.1f; // so the machine stands when the bar is full

}

SlotMachineManager::SlotMachineManager() = default;
SlotMachineManager::~SlotMachineManager() = default;

void SlotMachineManager::Initialize() {
    CloseMachine().Subscribe(*this, [this] {
        ActiveMachineId().Set(std::nullopt);
        AbortOpening();
    });
    IsInMachine().WhereEquals(false).Subscribe(*this, &SlotMachineManager::OnLeft);
    _smartfoxConnectionState->CurrentConnectionState.Subscribe(*this, [this](ConnectionState state) {
        // Outside a machine there is nothing to pause, and OnLeft lifts a pause that was still on.
        if (!IsInMachine().Value()) return;
        if (state == ConnectionState::Connected) PauseSpinning().Set(false);
        if (state == ConnectionState::Disconnected) PauseSpinning().Set(true);
    });
    _zoneLoginResponseService->OnReceived().Subscribe(*this, [this](const ZoneLoginResponse& login) {
        Log::Info("Slot Min Load Time - {}", login.Settings.SlotMinLoadTime);
        Log::Info("Auto play delay - {}", login.Settings.AutoPlayDelay);
        // A setting of 90 becomes 60, while 5 stays 5.
        _minLoadTime = std::min(login.Settings.SlotMinLoadTime, LongestMinLoadTime);
        AutoPlayDelay = login.Settings.AutoPlayDelay;
    });
}

void SlotMachineManager::EnterIntoFirstMachine() {
    for (auto& machine : _machineDataManager->LobbyMachines().Value())
        if (machine->IsNotProviderMachine()) return StartMachine(machine);
}

void SlotMachineManager::LoadMachine(MachinePtr machine, bool showLoader) {
    // Has to be read before Stop, which ends the routine.
    const bool wasSwitching = _switching.IsRunning();
    _switching.Stop();
    if (!IsInMachine().Value()) return Open(std::move(machine), showLoader);
    // IsInMachine stays true until leaving is complete. With no load running and another game
    // state, the player is already on the way out, so even the same machine must be opened anew.
    const bool isBeingLeft = !_opening && _stateManager->GameCurrentState().Value() != GameState::VelmoraMachine;
    if (machine->ClientName == _slotMachineModel->MachineClientName && !isBeingLeft) {
        if (wasSwitching) _loadingManager->HideLoading(); // the player stays after all
        return;
    }
    _switching = StartRoutine(*this, SwitchTo(std::move(machine), showLoader));
}

Routine SlotMachineManager::SwitchTo(MachinePtr machine, bool showLoader) {
    // Must come before ShowLoading. CloseMachine below aborts too, and would hide the new loading
    // view if the old load were still there.
    AbortOpening();
    if (showLoader) {
        _loadingManager->ShowLoading({.Type = LoadingViewType::SlotLoadingWithBg, .MachineName = machine->ClientName});
        co_await Until([this] { return _loadingManager->Visible.Value(); });
    }
    CloseMachine().Execute();
    // Open has to wait for this, or OnLeft would wipe the machine id and loading state that it
    // sets.
    co_await Until([this] { return !IsInMachine().Value(); });
    co_await NextFrame();
    Open(std::move(machine), showLoader);
}

void SlotMachineManager::Open(MachinePtr machine, bool showLoader) {
    _opening = MakeOwner<Owner>();
    _slotMachineModel->MachineClientName = machine->ClientName;
    _slotMachineModel->MachineServerId = machine->Id;
    IsInMachine().Set(true);
    ActiveMachineId().Set(machine->Id);
    if (showLoader) {
        _biManager->SendBIEvent(BiCommands::MachineLoadingStart);
        _loadingManager->ShowLoading({.Type = LoadingViewType::SlotLoadingWithBg, .MaxProgress = 0.2f});
        SetProgressCompleted(0.2f, 10);
    }
    MachineLoadingState().Set(MachineLoadingState::Started);
    // Tied to _opening, so a load aborted before the overlay is there never publishes its machine.
    IsUILoaded().FirstEquals(true).Subscribe(
        *_opening, [machine] { EventsManager::Instance().Publish(NotificationNames::LoadNewMachine, machine); });
}

void SlotMachineManager::MachineScreenLoaded() {
    MachineLoadingState().Set(MachineLoadingState::ObjectsLoaded);
    SetProgressCompleted(0.3f, 2);
}

void SlotMachineManager::SeatTaken() {
    IsSeatTaken().Set(true);
    MachineLoadingState().Set(MachineLoadingState::SeatTaken);
    SetProgressCompleted(0.7f, 2);
}

void SlotMachineManager::MachineReady() {
    MachineLoadingState().Set(MachineLoadingState::Ready);
    const bool showsMachine = _loadingManager->CurrentLoadingViewType == LoadingViewType::SlotLoadingWithBg;
    // Fills up the minimum time: shown at 100 with a minimum of 5, a machine ready at 102 gets a
    // fill of 3 seconds. Ready at 110 it would get -5, and ShortestFill makes that 0.3.
    const double rest = showsMachine ? _loadingManager->ShowTime + _minLoadTime - Time::Now() : 0;
    SetProgressCompleted(1, std::max(float(rest), ShortestFill));
}

void SlotMachineManager::SetProgressCompleted(float progress, float duration) {
    // A step reported after the load was aborted or finished has no effect.
    if (!_opening) return;
    // ConfigureMachine runs shortly before the fill ends: after 1.8 seconds for a fill of 2, and
    // never sooner than 0.1.
    After(*_opening, std::max(duration - ConfigureAhead, ShortestConfigureWait),
          [this] { ConfigureMachine().Execute(); });
    _loadingManager->FillToMaxProgress(progress, duration, Bound(*_opening, [this, progress] {
                                           if (progress >= 1) OnOpened();
                                       }));
}

void SlotMachineManager::OnOpened() {
    ConfigureMachine().Execute(); // the bar may have been quicker than the timer
    // Cleared before the events below, so that a handler which closes the machine finds no load to
    // abort.
    _opening.reset();
    _biManager->SendBIEvent(BiCommands::MachineLoadingEnd);
    _loadingManager->HideLoading();
    MachineOpened().Execute();
    HasMachineFullyFinishedLoading().Set(true);
    After(*this, 0, [this] { _biManager->SendBIEvent(BiCommands::MachineReady); });
}

void SlotMachineManager::AbortOpening() {
    // The exchange empties _opening before the view is hidden, so a second call does nothing.
    // Without a load, a loading view shown by others is left alone.
    if (std::exchange(_opening, nullptr)) _loadingManager->HideLoading();
}

void SlotMachineManager::OnLeft() {
    AbortOpening();
    HasMachineFullyFinishedLoading().Set(false);
    IsMachineLoading = false;
    ActiveMachineId().Set(std::nullopt);
    IsGamePlaying().Set(false);
    MachineLoadingState().Set(MachineLoadingState::None);
    IsSeatTaken().Set(false);
    IsInFreeSpins().Set(false);
    PauseSpinning().Set(false);
}

std::string SlotMachineManager::GetGameType() const {
    if (!LastSpinResult || LastSpinResult->game_results.empty()) return {};
    // Only the first prize of the first game result counts; later ones are not looked at.
    auto& prizes = LastSpinResult->game_results.front()->bonus_prizes;
    return prizes.empty() ? "" : prizes.front()->game_type;
}

// Holders share one token. With two of them, the mute goes out once, and the unmute once, when the
// second lets go.
std::shared_ptr<void> SlotMachineManager::HoldSilence() {
    if (auto held = _silence.lock()) return held;
    auto restore = Bound(*this, [this] { ForceMuteAudio().Execute(false); });
    // The pointer only makes the token non-null. Its deleter frees nothing and just runs restore,
    // which is bound to this manager because a holder may outlive it.
    const std::shared_ptr<void> silence(this, [restore = std::move(restore)](void*) mutable { restore(); });
    // Stored before the command, so its subscribers already see IsSilenceHeld as true.
    _silence = silence;
    ForceMuteAudio().Execute(true);
    return silence;
}

}
