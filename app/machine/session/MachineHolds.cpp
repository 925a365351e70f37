#include "app/machine/session/MachineHolds.h"

#include "app/machine/ISlotMachineManager.h"
#include "app/machine/overlay/IMachineUIController.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/Turns.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/device/Device.h"

namespace App {

MachineHolds::MachineHolds(SlotEngineController& session) : _session(session) {}
MachineHolds::~MachineHolds() = default;

void MachineHolds::Listen() {
    _covers->Changed.Subscribe(_session, [this] { HoldMachine(); });
    _session.XofAKindHandler.IsAnimating.Skip(1).Subscribe(_session,
                                                           [this] { HoldMachine(); }); // the win comes after it
    Device::OnPause().Subscribe(_session, [this] { HoldMachine(); });
    _slotMachineManager->PauseSpinning().Skip(1).Subscribe(_session, [this](bool pause) { PauseSpin(pause); });
    for (auto* feature : {&_session.FreeSpinsHandler.IsInFreeSpins, &_session.RespinHandler.IsInRespins,
                          &_session.JackpotsHandler.IsWaitingForJackpotPopup})
        feature->Subscribe(_session, [this] { OnSpecialStateChanged(); });
}

void MachineHolds::Update() {
    // Whatever waits for the machine's rest has a frame to come before the next automatic spin; what lets the player
    // see the round's end first, as long as it takes.
    const bool wasAtRest = _slotMachineManager->IsAtRest().Value();
    _slotMachineManager->SetAtRest(IsAtRest());
    _session.SlotEngineAPI().HoldAutoSpins(!wasAtRest || !_covers->IsFree() || _turns->IsAnyDue());
    const std::array coming{_session.IsWinAnimating(), _session.SlotEngineAPI().IsCelebrationDue(),
                            _turns->IsAnyComing()};
    if (std::exchange(_coming, coming) != coming) HoldMachine();
}

bool MachineHolds::IsInBonus() const {
    return _session.FreeSpinsHandler.IsInFreeSpins.Value() || _session.RespinHandler.IsInRespins.Value();
}

bool MachineHolds::IsAtRest() const {
    const bool isInRound = _session.IsGamePlaying.Value() || _session.IsReelSpinning.Value() || IsInBonus();
    const bool isPaid = _session.BonusWinAmount.Value() == 0;
    const bool isCelebrated = !_session.XofAKindHandler.IsAnimating.Value() &&
                              !_session.JackpotsHandler.IsWaitingForJackpotPopup.Value() &&
                              !_session.IsWinAnimating() && !_session.SlotEngineAPI().IsCelebrationDue();
    return !isInRound && isPaid && isCelebrated;
}

// Some covers let a round go on: a machine's popups are part of it, a tutorial may ask for a spin, and a loading view
// may wait for its end.
void MachineHolds::HoldMachine() {
    using enum CoverKind;
    auto& engine = _session.SlotEngineAPI();
    const bool isCelebrating = _session.IsWinAnimating() || _session.XofAKindHandler.IsAnimating.Value();
    const bool isCovered = !_covers->IsFree({MachinePopup, Tutorial, Loading, Crown});
    engine.PauseSlot(isCelebrating || isCovered || _pauseSpinCount > 0 || Device::IsPaused());
    if (std::exchange(_coverBlocksWinAnimations, isCovered) != isCovered) _session.BlockWinAnimations(isCovered);
    // The paytable's buttons are the machine's own. What is about to come locks the others already, or who taps on
    // without a rest never meets it.
    const bool isLocked = isCelebrating || engine.IsCelebrationDue() || _turns->IsAnyComing() ||
                          !_covers->IsFree({MachinePopup, Tutorial, Loading, Crown, Paytable});
    engine.EnableButtonColliders(!isLocked && _disableMachineUiCount == 0);
    // Features pause the spins for their own moments too, which end no run.
    const bool isInterrupted =
        _covers->Has({Popup, Promotion, Screen, Game}) || _slotMachineManager->PauseSpinning().Value();
    if (isInterrupted && _session.SpinUntilFeature()) engine.StopAutoSpinning();
}

void MachineHolds::PauseSpin(bool pause) {
    _pauseSpinCount = std::max(_pauseSpinCount + (pause ? 1 : -1), 0);
    HoldMachine();
}

void MachineHolds::EnableMachineUI(bool enable) {
    _disableMachineUiCount = std::max(_disableMachineUiCount + (enable ? -1 : 1), 0);
    HoldMachine();
}

// A win is celebrated when its feature is over. The engine counts blocks, so all features share one.
void MachineHolds::OnSpecialStateChanged() {
    _machineUIController->DisablePds(!IsInBonus());
    const bool blocks = IsInBonus() || _session.JackpotsHandler.IsWaitingForJackpotPopup.Value();
    if (std::exchange(_featureBlocksWinAnimations, blocks) != blocks) _session.BlockWinAnimations(blocks);
}

}
