/*
 * Keeps the bet controls in step with the bet, its limits and free spins, and lets a second panel
 * answer wins. Changes arrive by subscription, while the two buttons are compared with the limits
 * every frame. _lastBet links both paths: it is 0 until the first bet is known, and until then
 * nothing is animated or greyed.
 */
#include "app/machine/hud/BetPanel.h"

#include "app/core/waits/Waits.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/IBetService.h"
#include "app/ui/stage/Covers.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/signals/Bet.h"
#include "engine/hud/popups/SlotPopups.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(BetPanel, Component, _animator, _maxBetAnimator, _betIncreaseButton, _betDecreaseButton, _hideInFreeSpins,
       _showInFreeSpins)
EXPOSE(WinPanel, Component, _animator)

void BetPanel::Start() {
    auto& session = *_slotEngineController;
    // Until the machine is open, the bet is that of the machine before.
    _slotMachineManager->HasMachineFullyFinishedLoading().FirstEquals(true).Subscribe(
        *this, [this] { _betService->CurrentBet().WhereNotEquals(0).Subscribe(*this, &BetPanel::OnBetChanged); });
    SignalHub::Global().AddListener<SlotEngine::Project::Bet::NewMaxBetSignal>(*this, &BetPanel::OnNewMaxBet);
    session.FreeSpinsHandler.IsInFreeSpins.Subscribe(*this, &BetPanel::ShowFreeSpins);
    session.SlotEngineAPI().OnPopupShow.Subscribe(*this, [this](const Ref<SlotEngine::Popups::Popup>& popup) {
        using namespace SlotEngine::Popups;
        if (_slotEngineController->FreeSpinsHandler.IsNested()) return; // the outer ones go on
        // The closing popup brings the bet back as it shows, without waiting for IsInFreeSpins to
        // change.
        if (popup->Get<FreeSpinsWinSummaryPopup>() || popup->Get<FreeSpinsNoWinExitPopup>()) ShowFreeSpins(false);
    });
}

void BetPanel::OnBetChanged(double bet) {
    const double before = std::exchange(_lastBet, bet);
    // The first bet is only remembered: there is nothing to compare it with, so neither an
    // animation nor a tooltip follows.
    if (before == 0) return;
    if (!_slotEngineController->FreeSpinsHandler.IsInFreeSpins.Value()) {
        _animator->Rebind();
        _animator->SetTrigger(before < bet ? "Bet_Plus" : "Bet_Minus");
    }
    // True only for a step up that lands on the limit. With a limit of 100, going from 50 to 100
    // shows the tooltip, while coming down from 200 to 100 does not.
    _slotEngineController->SlotEngineAPI().ShowTooltipOnMaxBet(bet > before && bet == _betService->MaxBet());
}

void BetPanel::OnNewMaxBet() {
    // Names what is in the way, the topmost cover before whatever runs in the machine; an empty
    // name lets the animation start.
    const auto obstacle = [this] {
        const auto cover = _covers->Topmost();
        return cover.empty() ? _slotMachineManager->WhatRuns() : cover;
    };
    WhenFree(*this, "The new highest bet", obstacle, [this] { _maxBetAnimator->SetTrigger("BetMax"); });
}

void BetPanel::UpdateButtons() {
    if (_lastBet == 0) return;
    _betIncreaseButton->SetHasFurtherStep(_lastBet != _betService->MaxBet());
    _betDecreaseButton->SetHasFurtherStep(_lastBet != _betService->MinBet());
}

void BetPanel::ShowFreeSpins(bool isInFreeSpins) {
    for (auto& object : _hideInFreeSpins)
        object->SetActive(!isInFreeSpins);
    for (auto& object : _showInFreeSpins)
        object->SetActive(isInFreeSpins);
}

void WinPanel::Awake() {
    _slotEngineController->OnSpinEnd.Subscribe(*this, [this](const SpinEndModel& spin) {
        if (spin.TotalWinAmount != 0 && IsActiveAndEnabled()) _animator->SetTrigger("Win");
    });
}

}
