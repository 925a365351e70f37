#include "app/machine/session/SlotEngineController.h"

#include "app/machine/ISlotMachineManager.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(SlotEngineController, Component, EngineAPI)

SlotEngine::SlotEngineAPI& SlotEngineController::SlotEngineAPI() const {
    return *EngineAPI;
}

bool SlotEngineController::UIVisible() const {
    return IsMachineLoaded.Value();
}

bool SlotEngineController::IsWinAnimating() const {
    return EngineAPI->IsWinAnimating();
}

void SlotEngineController::PauseSpin(bool pause) {
    _pauseSpinCount = std::max(_pauseSpinCount + (pause ? 1 : -1), 0);
    EngineAPI->PauseSlot(_pauseSpinCount > 0);
    if (_pauseSpinCount > 0 && _spinUntilFeature) EngineAPI->StopAutoSpinning();
}

void SlotEngineController::EnableMachineUI(bool enable) {
    _disableMachineUiCount = std::max(_disableMachineUiCount + (enable ? -1 : 1), 0);
    EngineAPI->EnableButtonColliders(_disableMachineUiCount == 0);
}

void SlotEngineController::BlockWinAnimations(bool block) {
    EngineAPI->BlockWinAnimations(block);
}

}
