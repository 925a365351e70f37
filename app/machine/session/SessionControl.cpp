// What holds the machine or plays it from outside, and what the engine reports beside the spins themselves.
#include "app/core/motion/MoveOnShape.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/tester/TestToolManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/overlay/IMachineUIController.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/flights/FlyingObject.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Covers.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/signals/UI.h"
#include "engine/hud/popups/SlotPopups.h"
#include "engine/hud/popups/SlotUtils.h"
#include "runtime/core/Log.h"
#include "runtime/core/Repeat.h"
#include "runtime/templates/Template.h"

#include <fmt/ranges.h>

#include <set>

namespace App {

namespace {

constexpr double KeepAlivePeriod = 3, PopupDelay = 4; // seconds
constexpr int UntilFeature = -1;                      // as a number of automatic spins
constexpr float AnticipationSpeed = 3;                // rounds a second
constexpr double FlightInterval = 0.07;               // seconds; all at once their sounds would add up

// The engine's popups that a tester can ask for, and their models.
const std::map<std::string, std::string> TestPopupModels{
    {"FreeSpinsWinSummaryPopup", "FreeSpinWinPopupModel"}, {"FreeSpinsEnterPopup", "FreeSpinIntroPopupModel"},
    {"FreeSpinsExtraPopup", "FreeSpinExtraPopupModel"},    {"FreeSpinsNoWinExitPopup", "FreeSpinLosePopupModel"},
    {"PickemEnterPopup", "PickemEnterPopupModel"},         {"PickemSummaryPopup", "PickemExitPopupModel"},
    {"RespinsEnterPopup", "RespinEnterPopupModel"},        {"RespinsSummaryPopup", "RespinExitPopupModel"},
    {"WheelEnterPopup", "WheelEnterPopupModel"},           {"WheelSummaryPopup", "WheelExitPopupModel"},
};

bool IsNowhere(Vec3 place) {
    return place.x * place.x + place.y * place.y + place.z * place.z < 1e-10f;
}

}

// --- holding the machine

void SlotEngineController::ListenToCovers() {
    _covers->Changed.Subscribe(*this, &SlotEngineController::HoldMachine);
    XofAKindHandler.IsAnimating.Skip(1).Subscribe(*this, &SlotEngineController::HoldMachine); // the win comes after it
    IsAutoSpin.Skip(1).Subscribe(*this, &SlotEngineController::HoldMachine);
    _slotMachineManager->PauseSpinning().Skip(1).Subscribe(*this, &SlotEngineController::PauseSpin);
    for (auto* feature :
         {&FreeSpinsHandler.IsInFreeSpins, &RespinHandler.IsInRespins, &JackpotsHandler.IsWaitingForJackpotPopup})
        feature->Subscribe(*this, &SlotEngineController::OnSpecialStateChanged);
}

void SlotEngineController::Update() {
    if (const bool isAnimating = IsWinAnimating(); std::exchange(_previousIsAnimating, isAnimating) != isAnimating)
        HoldMachine();
    // Whatever waits for the machine's rest has a frame to come before the next automatic spin; an offer, which lets
    // the player see the round's end first, as long as it takes.
    const bool wasAtRest = _slotMachineManager->IsAtRest().Value();
    _slotMachineManager->IsAtRest().Set(IsAtRest());
    EngineAPI->HoldAutoSpins(!wasAtRest || !_covers->IsFree() || _crmManager->IsAboutToShow());
}

bool SlotEngineController::IsAtRest() const {
    const bool isInBonus = FreeSpinsHandler.IsInFreeSpins.Value() || RespinHandler.IsInRespins.Value();
    const bool isInRound = IsGamePlaying.Value() || IsReelSpinning.Value() || isInBonus;
    const bool isPaid = BonusWinAmount.Value() == 0;
    const bool isCelebrated = !XofAKindHandler.IsAnimating.Value() &&
                              !JackpotsHandler.IsWaitingForJackpotPopup.Value() && !IsWinAnimating() &&
                              !EngineAPI->IsCelebrationDue();
    return !isInRound && isPaid && isCelebrated;
}

// Nothing plays unseen below a cover or a celebration. Some covers let a round go on: a machine's popups are part of
// it, a tutorial may ask for a spin, and a loading view may wait for its end.
void SlotEngineController::HoldMachine() {
    using enum CoverKind;
    const bool isCelebrating = IsWinAnimating() || XofAKindHandler.IsAnimating.Value();
    const bool isCovered = !_covers->IsFree({MachinePopup, Tutorial, Loading, Crown});
    EngineAPI->PauseSlot(isCelebrating || isCovered || _pauseSpinCount > 0);
    // The paytable's buttons are the machine's own. A run of spins can be ended at any time.
    const bool isLocked =
        (isCelebrating && !IsAutoSpin.Value()) || !_covers->IsFree({MachinePopup, Tutorial, Loading, Crown, Paytable});
    EngineAPI->EnableButtonColliders(!isLocked && _disableMachineUiCount == 0);
    const bool isInterrupted = _covers->Has({Popup, Promotion, Screen}) || _pauseSpinCount > 0;
    if (isInterrupted && _spinUntilFeature) EngineAPI->StopAutoSpinning();
}

void SlotEngineController::PauseSpin(bool pause) {
    _pauseSpinCount = std::max(_pauseSpinCount + (pause ? 1 : -1), 0);
    HoldMachine();
}

void SlotEngineController::EnableMachineUI(bool enable) {
    _disableMachineUiCount = std::max(_disableMachineUiCount + (enable ? -1 : 1), 0);
    HoldMachine();
}

void SlotEngineController::BlockWinAnimations(bool block) {
    EngineAPI->BlockWinAnimations(block);
}

// A win is celebrated when its feature is over. The engine counts blocks, so all features share one.
void SlotEngineController::OnSpecialStateChanged() {
    const bool isInBonus = FreeSpinsHandler.IsInFreeSpins.Value() || RespinHandler.IsInRespins.Value();
    _machineUIController->DisablePds(!isInBonus);
    const bool blocks = isInBonus || JackpotsHandler.IsWaitingForJackpotPopup.Value();
    if (std::exchange(_featureBlocksWinAnimations, blocks) != blocks) BlockWinAnimations(blocks);
}

void SlotEngineController::ToggleRoomKeepAlive(bool keepAlive) {
    _roomKeepAlive.Stop();
    if (!keepAlive || _visit != Visit::Staying) return;
    _requestService->SendRoomKeepAlive();
    _roomKeepAlive = Repeat(_whileStaying, KeepAlivePeriod, [this] { _requestService->SendRoomKeepAlive(); });
}

// --- playing it from outside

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
    if (!IsMachineLoaded.Value()) return;
    const auto [bet, index] = EngineAPI->GetSelectedBet();
    if (std::exchange(_selectedBetValue, bet) != bet) OnBetChanged.OnNext({bet, index});
}

void SlotEngineController::LowerToValidBet() {
    auto& bets = _betsDataManager->Bets.Value();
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
        _showsTestPopups = !IsGamePlaying.Value();
        EngineAPI->GetPopupModel(
            gameId, model, [](SlotEngine::PopupModel&) {}, [] {});
    };
    _testToolManager->OnSlotPopupJackpotRequested.Subscribe(*this, showModel);
    _testToolManager->OnSlotPopupRequested.Subscribe(*this, [this, showModel](const std::string& popup) {
        if (popup == "PaytablePopup") ShowPaytable();
        if (popup == "ChoicesPopup") EngineAPI->TestShowChoicesPopupInEngine();
        if (auto model = TestPopupModels.find(popup); model != TestPopupModels.end()) showModel(model->second);
    });
}

// --- what the engine reports

void SlotEngineController::ListenToEngine() {
    auto& engine = *EngineAPI;
    _betsDataManager->Bets.Subscribe(*this, [this] { NewBetSteps(false); });
    _betsDataManager->OnNewMaxBet.Subscribe(*this, [this] { NewBetSteps(true); });
    engine.betChangedCallback = Bound(*this, [this](int64_t bet, int index) {
        if (!IsMachineLoaded.Value()) return; // on the way to the recommended bet
        Log::Info("Bet changed to:{}, Bet index is:{}", bet, index);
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
    engine.anticipationCallback = Bound(*this, &SlotEngineController::StartAnticipation);
    engine.anticipationCompleteCallback = Bound(*this, &SlotEngineController::EndAnticipation);
    engine.collectionWonDataCallback =
        Bound(*this, [this](int, const Collections& collections, const std::function<void()>& whenShown) {
            Runtime::StartRoutine(_whileStaying, FlyCollections(collections, whenShown));
        });

    engine.OnPopupShow.Subscribe(*this, [](const Ref<SlotEngine::Popups::Popup>& popup) {
        const ClassInfo& type = popup->Class();
        const bool isPaytable = type.IsA(ClassInfo::Of<SlotEngine::Popups::PaytablePopup>());
        popup->Object().Add<CoversGame>().Set(isPaytable ? CoverKind::Paytable : CoverKind::MachinePopup, type.Name());
    });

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
    if (count == UntilFeature || !enabled) _spinUntilFeature = enabled;
    IsAutoSpin.Set(enabled);
    EngineAPI->SetIsAutoSpin(enabled);
}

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
    RereadBet();
    _betTip.Stop();
    _betTip = After(_whileStaying, PopupDelay, [this] { EngineAPI->HideNewBetSteps(); });
}

void SlotEngineController::StartAnticipation(int reel, const Box& bounds) {
    EndAnticipation(reel);
    auto& effect = Instantiate(*AnticipationPrefab, {&Object()});
    anticipationReels[reel] = &effect;
    effect.Get<MoveOnShape>()->MoveOnRectangle(bounds, {.Speed = AnticipationSpeed});
}

void SlotEngineController::EndAnticipation(int reel) {
    auto effect = anticipationReels.extract(reel);
    if (!effect) return;
    Log::Info("anticipationCompleteCallback - reelNum: {}", reel);
    if (effect.mapped()) effect.mapped()->Destroy();
}

// Collected symbols fly to their counters, which move when the last has landed, unless they show another bet's by then.
Routine SlotEngineController::FlyCollections(Collections collections, std::function<void()> whenShown) {
    const int change = ++_collectionChanges;
    auto inFlight = std::make_shared<std::set<int>>();
    for (auto& [counter, collection] : collections) {
        if (IsNowhere(collection.textLocation) || collection.symbolLocations.empty()) continue;
        auto flyer = co_await SlotEngine::AddressablesManager::Instance().FindAddressable<Template>(
            fmt::format("Collections/{}/{}_CollectionObject", machineToLoad,
                        SlotEngine::SlotUtils::GetCollectionFlyingObjectName(counter)));
        if (!flyer || !flyer->Root().Get<FlyingObject>()) continue;
        for (Vec3 symbol : collection.symbolLocations) {
            const int flight = inFlight->empty() ? 0 : *inFlight->rbegin() + 1;
            inFlight->insert(flight);
            FlyingObjectManager::StartFlyingObjectSequence(
                flyer->Root(), symbol, collection.textLocation, &Object(), _diContainer.Get(),
                [inFlight, flight](SceneObject&) { inFlight->erase(flight); });
            co_await Seconds(FlightInterval);
        }
    }
    while (!inFlight->empty())
        co_await NextFrame();
    if (change == _collectionChanges)
        CollectionDictionary.Set(std::make_shared<const Collections>(std::move(collections)));
    whenShown();
}

}
