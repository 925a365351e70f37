#include "engine/core/api/Engine.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/AutoSpin.h"

namespace KVR::SlotEngine::Client {

Engine::Engine() {
    if (Popups::IPopupManager::Make) PopupManager = Popups::IPopupManager::Make();
    if (IWinAnimationsController::Make) WinAnimationsController = IWinAnimationsController::Make();
    auto& hub = SignalHub::Global();
    auto countSpins = [this](int spinsLeft) { IsAutoSpin = spinsLeft > 0; };
    hub.AddListener<Project::AutoSpin::AutoSpinSignal>(_machine, countSpins);
    hub.AddListener<Project::AutoSpin::AutoSpinCounterUpdateSignal>(_machine, countSpins);
    hub.AddListener<Project::API::ReelsSpinningSignal>(_machine, [this] { IsStopPressedForTheTurn = false; });
}

void Engine::Initialize(int gameId, const std::string& gameName) {
    GameId = gameId;
    GameName = gameName;
    if (PopupManager) PopupManager->Initialize();
    if (WinAnimationsController) WinAnimationsController->Initialize(gameName);
}

void Engine::Dispose() {
    _machine.EndOwned();
    if (PopupManager) PopupManager->Dispose();
    if (WinAnimationsController) WinAnimationsController->Dispose();
}

void Engine::PauseSlot(bool pause) {
    SignalHub::Global().Dispatch<Project::API::PauseSlotSignal>(pause);
}

void Engine::StopPressed() {
    IsStopPressedForTheTurn = true;
    OnStopPressed.OnNext();
}

}
