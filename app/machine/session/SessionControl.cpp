// Playing the machine from outside, and what the engine reports beside the spins themselves.
#include "app/features/tester/TestToolManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Covers.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/signals/UI.h"
#include "engine/hud/popups/SlotPopups.h"
#include "runtime/core/Log.h"
#include "runtime/core/Repeat.h"

#include <fmt/ranges.h>

namespace App {

namespace {

constexpr double KeepAlivePeriod = 3, PopupDelay = 4; // seconds
constexpr int UntilFeature = -1;                      // as a number of automatic spins

// The engine's popups that a tester can ask for, and their models.
const std::map<std::string, std::string> TestPopupModels{
    {"FreeSpinsWinSummaryPopup", "FreeSpinWinPopupModel"}, {"FreeSpinsEnterPopup", "FreeSpinIntroPopupModel"},
    {"FreeSpinsExtraPopup", "FreeSpinExtraPopupModel"},    {"FreeSpinsNoWinExitPopup", "FreeSpinLosePopupModel"},
    {"PickemEnterPopup", "PickemEnterPopupModel"},         {"PickemSummaryPopup", "PickemExitPopupModel"},
    {"RespinsEnterPopup", "RespinEnterPopupModel"},        {"RespinsSummaryPopup", "RespinExitPopupModel"},
    {"WheelEnterPopup", "WheelEnterPopupModel"},           {"WheelSummaryPopup", "WheelExitPopupModel"},
};

}

// --- playing it from outside

void SlotEngineController::BlockWinAnimations(bool block) {
    // The engine counts the blocks, so each true needs its own false. MachineHolds calls this just
    // when one of its two reasons changes.
    EngineAPI->BlockWinAnimations(block);
}

void SlotEngineController::ToggleRoomKeepAlive(bool keepAlive) {
    // Stopping first keeps a second call with true from leaving two repeats running.
    _roomKeepAlive.Stop();
    if (!keepAlive || _visit != Visit::Staying) return;
    _requestService->SendRoomKeepAlive();
    // Owned by the stay, so TakeDownMachine ends it together with the visit's other timers.
    _roomKeepAlive = Repeat(_whileStaying, KeepAlivePeriod, [this] { _requestService->SendRoomKeepAlive(); });
}

void SlotEngineController::CancelAutoSpin() {
    EngineAPI->StopAutoSpinning();
}

void SlotEngineController::EnableButtonsState(bool enable) {
    enable ? EngineAPI->EnableButtons() : EngineAPI->DisableButtons();
}

void SlotEngineController::SetBetIndex(int index) {
    EngineAPI->SetBetIndex(index);
    RereadBet();
}

// The engine tells only of the changes that the player makes.
void SlotEngineController::RereadBet() {
    // ShowMachine stores the first bet itself, just before the machine counts as loaded.
    if (!IsMachineLoaded.Value()) return;
    const auto [bet, index] = EngineAPI->GetSelectedBet();
    // Listeners hear only of a different bet: choosing the same one again stays silent.
    if (std::exchange(_selectedBetValue, bet) != bet) OnBetChanged.OnNext({bet, index});
}

void SlotEngineController::LowerToValidBet() {
    if (_selectedBetValue <= _balanceManager->CurrentBalance().Value()) return;
    auto& bets = _betsDataManager->Bets.Value();
    // The search needs the steps in ascending order. With steps of 100, 200 and 500, a balance of
    // 300 and 500 selected, it stops at 500, index 2, and index 1 selects 200. A balance below all
    // the steps gives index 0, the smallest bet, even though that is still too high.
    const auto tooHigh = std::ranges::lower_bound(bets, _balanceManager->CurrentBalance().Value());
    SetBetIndex(std::max(int(tooHigh - bets.begin()) - 1, 0));
}

void SlotEngineController::TurboMode(float speed) {
    SignalHub::Global().Dispatch<SlotEngine::Project::UI::SetTurboSpeedSignal>(speed);
}

void SlotEngineController::ShowPaytable() {
    EngineAPI->ShowPaytablePopupInEngine();
}

void SlotEngineController::ListenToTester() {
    auto showModel = [this](const std::string& model) {
        // Set anew by each request for a model: true only if no round is being played at that
        // moment.
        _showsTestPopups = !IsGamePlaying.Value();
        // The answer is not used here, so both callbacks are empty.
        EngineAPI->GetPopupModel(
            gameId, model, [](SlotEngine::PopupModel&) {}, [] {});
    };
    _testToolManager->OnSlotPopupJackpotRequested.Subscribe(*this, showModel);
    _testToolManager->OnSlotPopupRequested.Subscribe(*this, [this, showModel](const std::string& popup) {
        if (popup == "PaytablePopup") ShowPaytable();
        if (popup == "ChoicesPopup") EngineAPI->TestShowChoicesPopupInEngine();
        // The paytable and the choices popup have no entry in the map, so one request leads to one
        // popup at most. An unknown name does nothing.
        if (auto model = TestPopupModels.find(popup); model != TestPopupModels.end()) showModel(model->second);
    });
}

// --- what the engine reports

void SlotEngineController::ListenToEngine() {
    auto& engine = *EngineAPI;
    // Both streams end in NewBetSteps; the flag decides which of the engine's updates is called.
    _betsDataManager->Bets.Subscribe(*this, [this] { NewBetSteps(false); });
    _betsDataManager->OnNewMaxBet.Subscribe(*this, [this] { NewBetSteps(true); });
    engine.betChangedCallback = Bound(*this, [this](int64_t bet, int index) {
        if (!IsMachineLoaded.Value()) return; // on the way to the recommended bet
        Log::Info("Bet changed to:{}, Bet index is:{}", bet, index);
        // Stored here too, or the next RereadBet would announce the same bet a second time.
        _selectedBetValue = bet;
        OnBetChanged.OnNext({bet, index});
    });
    engine.qualifyingBetCallback = Bound(*this, [this](const SlotEngine::SDF::PrizeData& prize, bool enable) {
        Log::Info("SetEnableFeatureCallback: gameType: {}, enable: {}, collection_id:{}",
                  prize.bonus_prize ? prize.bonus_prize->game_type : "", enable, prize.collection_id);
        OnFeatureStateChange.OnNext({prize, enable});
    });
    engine.autoSpinSelectedCallback = Bound(*this, &SlotEngineController::OnAutoSpinSelected);

    engine.onGameWillStart = Bound(*this, [this](int, const std::string& gameType) {
        OnGameWillStart.Execute(gameType);
        Log::Info("Game Will Start - {}", gameType);
    });
    engine.enterFreeSpinsModeCallback = Bound(*this, [this](int, const std::string& mode, int) {
        // The command runs before the shared flag changes, here and on the way out. A retrigger
        // leaves the flag alone, as the free spins are already on.
        OnEnterFreeSpins.Execute(mode);
        _slotMachineManager->IsInFreeSpins().Set(true);
    });
    engine.freeSpinsRetriggerCallback =
        Bound(*this, [this](int, const std::string& mode, int) { OnRetriggerFreeSpins.Execute(mode); });
    engine.exitFreeSpinsModeCallback = Bound(*this, [this](int, const std::string& mode, const SpinResultPtr&) {
        OnExitFreeSpins.Execute(mode);
        _slotMachineManager->IsInFreeSpins().Set(false);
    });

    engine.randomWildGroupCallback =
        Bound(*this, [this](int group, Box, Box symbol, const std::vector<Box>& cells,
                            const App::RandomWildsHandler::Style* style, bool fastForward) {
            RandomWildsHandler.OnRandomWildGroup(MachineToLoad(), group, symbol, cells, *style, fastForward);
        });
    _anticipation.Listen(engine, AnticipationPrefab, *this);
    _collections.Listen();

    // The kind decides what MachineHolds does: a machine popup lets the round go on but locks the
    // buttons, while the paytable pauses the slot and leaves the buttons usable.
    engine.OnPopupShow.Subscribe(*this, [](const Ref<SlotEngine::Popups::Popup>& popup) {
        const ClassInfo& type = popup->Class();
        const bool isPaytable = type.IsA(ClassInfo::Of<SlotEngine::Popups::PaytablePopup>());
        popup->Object().Add<CoversGame>().Set(isPaytable ? CoverKind::Paytable : CoverKind::MachinePopup, type.Name());
    });

    // This callback and the two after it only write to the log and touch nothing of the
    // controller, so they are not bound to its life.
    engine.reelsStoppedCallback = [&engine] {
        Log::Info("reelsStoppedCallback was called - game mode: {}", engine.GetCurrentSpinMode());
    };
    engine.stuckSymbolsCallback = [](auto symbols) { Log::Info("Roaming Wild symbols count: {}", symbols.size()); };
    engine.gridPatternWonCallback = [](auto amounts, auto positions) {
        Log::Info("gridPatternWonCallback: gridPatternAmounts - {}", fmt::join(amounts, ", "));
        Log::Info("gridPatternWonCallback: pattern positions - {}", positions.size());
    };
}

void SlotEngineController::OnAutoSpinSelected(bool enabled, int count) {
    Log::Info("SetAutoSpinSelectedCallback enabled: {}, count: {}", enabled, count);
    // A report of (true, -1) sets the flag, and one that disables automatic spins clears it
    // whatever its count. (true, 20) leaves it as it is. MachineHolds reads it through
    // SpinUntilFeature to end such a run when something interrupts.
    if (count == UntilFeature || !enabled) _spinUntilFeature = enabled;
    IsAutoSpin.Set(enabled);
    EngineAPI->SetIsAutoSpin(enabled);
}

// Keeps the order of the steps, so that an index found in Bets, as in LowerToValidBet, means the
// same step in the engine. Rounding to the nearest whole number matters for doubles just below
// one: 299.9999 becomes 300, where a cast would give 299.
std::vector<int64_t> SlotEngineController::BetSteps() const {
    std::vector<int64_t> steps;
    for (double bet : _betsDataManager->Bets.Value())
        steps.push_back(std::llrint(bet));
    return steps;
}

void SlotEngineController::NewBetSteps(bool isNewMaxBet) {
    if (!IsMachineLoaded.Value()) return; // a machine that loads is told when it is configured
    Log::Info("NewBetSteps isNewMaxBet={}", isNewMaxBet);
    if (isNewMaxBet)
        EngineAPI->UpdateNewMaxBet(BetSteps(), true);
    else
        EngineAPI->UpdateNewBetSteps(BetSteps(), true);
    // The new steps may have changed the selected bet, and the engine does not report that by
    // itself.
    RereadBet();
    // Each update restarts the wait. If a second one comes 3 seconds after the first, the steps
    // are hidden 4 seconds after the second, not 1. Leaving the machine drops the timer.
    _betTip.Stop();
    _betTip = After(_whileStaying, PopupDelay, [this] { EngineAPI->HideNewBetSteps(); });
}

}
