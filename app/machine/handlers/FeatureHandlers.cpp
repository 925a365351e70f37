#include "app/machine/handlers/FeatureHandlers.h"

#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/hud/popups/PopupModels.h"
#include "engine/hud/popups/SlotPopups.h"
#include "runtime/core/Log.h"

namespace App {

using namespace SlotEngine::Popups;

namespace {

template <class... Classes>
bool IsOneOf(PopupType type) {
    return (type->IsA(ClassInfo::Of<Classes>()) || ...);
}

Observable<PopupType> TypesOf(const Observable<Ref<SlotEngine::Popups::Popup>>& popups) {
    return popups.Where([](auto& popup) { return bool(popup); }).Select([](auto& popup) { return &popup->Class(); });
}

// A popup that a machine lacks is as good as closed.
Observable<PopupType> ClosedPopups(SlotEngine::SlotEngineAPI& engine) {
    return TypesOf(engine.OnPopupHide).Merge(engine.OnPopupNotFound);
}

}

void FreeSpinsHandler::Listen(SlotEngineController& session) {
    ClosedPopups(session.SlotEngineAPI()).Subscribe(*this, [this](PopupType popup) {
        if (IsOneOf<FreeSpinsEnterPopup, FreeSpinsExtraPopup>(popup)) IsInFreeSpins.Set(true);
        if (IsOneOf<FreeSpinsNoWinExitPopup, FreeSpinsWinSummaryPopup>(popup)) IsInFreeSpins.Set(false);
    });
}

void JackpotsHandler::Listen(SlotEngineController& session) {
    auto& engine = session.SlotEngineAPI();
    auto isJackpot = IsOneOf<SlotEngine::JackpotPopupModel, JackpotPopup>;
    engine.OnPopupModelStartedLoading.Where(isJackpot).Subscribe(*this, [this] { IsWaitingForJackpotPopup.Set(true); });
    TypesOf(engine.OnPopupShow).Merge(engine.OnPopupNotFound).Where(isJackpot).Subscribe(*this, [this] {
        IsWaitingForJackpotPopup.Set(false);
    });
}

void ChoicesHandler::Listen(SlotEngineController& session) {
    auto& engine = session.SlotEngineAPI();
    TypesOf(engine.OnPopupShow).Where(IsOneOf<ChoicesPopup>).Subscribe(*this, [this] { IsInChoices.Set(true); });
    TypesOf(engine.OnPopupHide).Where(IsOneOf<ChoicesPopup>).Subscribe(*this, [this] { IsInChoices.Set(false); });
    engine.OnChoicesSelectedIndex.Subscribe(*this, [this](int index) { SelectedIndex = index; });
}

void ChoicesHandler::CleanUp() {
    IsInChoices.Set(false);
    SelectedIndex.reset();
}

void PickemHandler::Listen(SlotEngineController&) {}

void PickemHandler::CleanUp() {
    IsInPickem.Set(false);
    _waitForExitPopup = false;
}

void WheelHandler::Listen(SlotEngineController& session) {
    auto& engine = session.SlotEngineAPI();
    engine.enterWheelCallback = Bound(*this, [this](int, const std::string&, int spins) {
        Log::Info("WheelHandler: OnEnter, numWheelSpins: {}", spins);
        SetInWheel(true);
    });
    engine.exitWheelCallback = Bound(*this, [this](int, const std::string&) {
        Log::Info("WheelHandler: OnExit");
        SetInWheel(false);
    });
}

void WheelHandler::SetInWheel(bool isInWheel) {
    _slotMachineManager->HideUI().Set(isInWheel);
    IsInWheel.Set(isInWheel);
}

void RespinHandler::Listen(SlotEngineController&) {}
void RespinHandler::CleanUp() {}

}
