/*
 * Keeps the loaded machine's state in step with the signals, and passes set-up and clean-up on to
 * the popup manager and the win animations. Initialize runs for each machine and renews the spin
 * listeners; Dispose ends them together with the machine's routines. The two pauses are kept apart
 * but dispatched as one value.
 */
#include "engine/core/api/Engine.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/AutoSpin.h"

namespace KVR::SlotEngine::Client {

Engine::Engine() {
    // An empty Make leaves the member null, hence the tests before each use.
    if (Popups::IPopupManager::Make) PopupManager = Popups::IPopupManager::Make();
    if (IWinAnimationsController::Make) WinAnimationsController = IWinAnimationsController::Make();
}

void Engine::Initialize(int gameId, const std::string& gameName) {
    GameId = gameId;
    GameName = gameName;
    _isPausedByPopup = _isPausedByApp = false;
    ListenToSpins();
    if (PopupManager) PopupManager->Initialize();
    if (WinAnimationsController) WinAnimationsController->Initialize(gameName);
}

void Engine::ListenToSpins() {
    _listeners.EndOwned(); // a machine may follow another without an unload
    auto& hub = SignalHub::Global();
    auto countSpins = [this](int spinsLeft) { IsAutoSpin = spinsLeft > 0; };
    hub.AddListener<Project::AutoSpin::AutoSpinSignal>(_listeners, countSpins);
    hub.AddListener<Project::AutoSpin::AutoSpinCounterUpdateSignal>(_listeners, countSpins);
    hub.AddListener<Project::API::ReelsSpinningSignal>(_listeners, [this] { IsStopPressedForTheTurn = false; });
}

void Engine::Dispose() {
    _listeners.EndOwned();
    _machine.EndOwned();
    if (PopupManager) PopupManager->Dispose();
    if (WinAnimationsController) WinAnimationsController->Dispose();
}

void Engine::PauseSlot(bool pause) {
    // The signal carries the combined state: lifting this pause while the app still holds its own
    // dispatches true.
    _isPausedByPopup = pause;
    SignalHub::Global().Dispatch<Project::API::PauseSlotSignal>(IsPaused());
}

void Engine::PauseSlotForApp(bool pause) {
    _isPausedByApp = pause;
    SignalHub::Global().Dispatch<Project::API::PauseSlotSignal>(IsPaused());
}

void Engine::StopPressed() {
    IsStopPressedForTheTurn = true;
    OnStopPressed.OnNext();
}

}
