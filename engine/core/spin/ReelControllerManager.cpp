/*
 * Turns the signals of a machine into calls on its reels and stuck symbols. Each slot mode has a
 * pair of controllers, built by Initialize and given its reels through AddReel; signals that name
 * a mode go to that mode's pair, and those of a running spin go to the pair being shown. A spin
 * starts the reels, receives its result while they turn and handles each stop, and the last stop
 * releases the task that keeps the spin from going on. Awake must have run first, since it sets
 * the hub and the signal manager that the other methods use.
 */
#include "engine/core/spin/ReelControllerManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotManager.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/AutoSpin.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "engine/reels/Reel.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Font.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr std::string_view StuckSymbolFont = "Prefabs/StuckSymbolFont.asset";

// Keeps the shape of the grid, so that a place has the same column and row as its symbol. Every
// cell must hold a symbol, as none is checked.
CellPositions PositionsOf(const SymbolGrid& symbols) {
    CellPositions positions;
    for (auto& column : symbols) {
        auto& places = positions.emplace_back();
        for (auto& symbol : column)
            places.push_back(symbol->Position());
    }
    return positions;
}

}

EXPOSE(ReelControllerManager, Component, stuckSymbolFont)

void ReelControllerManager::Awake() {
    // The id comes from the root of the object's hierarchy, so this component has to be below its
    // machine's root when it awakes. The id decides which hub it listens to.
    gameId = SlotManager::GetGameId(Object().Root());
    signalManager = &SignalManager::Get();
    signalHub = &signalManager->GetSignalHub(gameId);

    using This = ReelControllerManager;
    signalHub->AddListener<Project::SpinModeManager::SetGameTypeSignal>(*this, &This::OnSetGameType);
    signalHub->AddListener<Project::SpinModeManager::SetSpinModeSignal>(*this, &This::OnSetSpinMode);
    signalHub->AddListener<Project::SpinModeManager::SetPopupModeSignal>(*this, [this](bool on) { popupMode = on; });
    signalHub->AddListener<Project::Slot::ReelStoppedSignal>(*this, &This::OnReelStopped);
    signalHub->AddListener<Project::Slot::GameResultSignal>(*this, &This::OnGameResult);
    signalHub->AddListener<Project::Slot::SpinAllReelsSignal>(*this, &This::OnSpinAllReels);
    signalHub->AddListener<Project::Slot::StopAllReelsSignal>(*this, &This::OnStopAllReels);
    signalHub->AddListener<Project::Slot::TerminateAllReelsSignal>(*this, &This::OnTerminateAllReels);
    signalHub->AddListener<Project::Slot::GetReelsSignal>(*this, &This::OnGetReels);
    signalHub->AddListener<Project::Slot::GetStickySymbolsSignal>(*this, &This::OnGetStickySymbols);
    signalHub->AddListener<Project::Slot::LoadStickySymbolsSignal>(*this, &This::OnLoadStickySymbols);
    signalHub->AddListener<Project::Slot::EnableIndividualReelsSignal>(*this, &This::EnableIndividualReels);
    signalHub->AddListener<Project::Slot::DisplayPreWinsStage3Signal>(*this, &This::OnDisplayStuckSymbols);
    signalHub->AddListener<Project::Slot::AnimatingSymbols>(*this, &This::OnReplayStuckSymbolAnimations);
    signalHub->AddListener<Project::Slot::DisplayWinsSignal>(*this, &This::OnDisplayWins);
    signalHub->AddListener<Project::Slot::DisplayWinsCompleteSignal>(*this, &This::OnDisplayWinsComplete);
    // This and the next signal share a handler, which may therefore run twice in one presentation.
    signalHub->AddListener<Project::Slot::DisplayPreWinsStage2Signal>(*this, &This::OnCleanUpRoamingWilds);
    signalHub->AddListener<Project::Slot::StopDisplayingPreWinsSignal>(*this, &This::OnCleanUpRoamingWilds);
    auto& global = SignalHub::Global();
    global.AddListener<Project::AutoSpin::AutoSpinningSignal>(*this, &This::OnAutoSpinning);
    // Leaving the level can be reported by the UI or by the app. CleanUp answers both and has to
    // bear being called twice.
    global.AddListener<Project::UI::LevelExitedSignal>(*this, &This::CleanUp);
    global.AddListener<Project::API::LevelExitedSignal>(*this, &This::CleanUp);
    global.AddListener<Project::UI::SetTurboSpeedSignal>(*this, &This::OnSetTurboSpeed);
    global.AddListener<Project::UI::LoadStickySymbolsSignal>(*this, &This::OnLoadStickySymbolsFromUpdate);
}

Routine ReelControllerManager::Initialize(std::shared_ptr<SDF::Root> definition,
                                          Ref<SymbolPoolManager> symbolPoolManager, Ref<GridManager> gridManager) {
    // Set before the first suspension, so that a mode is already named while the font loads.
    spinMode = "main";
    // A font assigned in the scene is kept. Until a missing one has been loaded there are no
    // controllers, and calls that look up a mode find nothing and do nothing.
    if (!stuckSymbolFont)
        stuckSymbolFont = co_await AddressablesManager::Instance().FindAddressable<Font>(StuckSymbolFont);
    for (auto& [name, mode] : definition->game_modes) {
        auto slot = definition->Definition<SDF::SlotGameDefinition>(name);
        // Modes without a slot definition get no entry. Find gives null for them, which is how the
        // rest of the class knows that a mode has no reels here.
        if (!slot) continue;
        auto& controllers = spinModeToControllerDict[name];
        controllers.reelController = ReelController::Make(*slot);
        controllers.reelController->Initialize(name, *slot);
        controllers.stickySymbolController = std::make_unique<StickySymbolController>(
            StickySymbolController::Parts{*this, slot, signalManager, gridManager, symbolPoolManager, stuckSymbolFont});
    }
}

ReelControllerManager::Controllers* ReelControllerManager::Find(const std::string& mode) {
    auto found = spinModeToControllerDict.find(mode);
    return found == spinModeToControllerDict.end() ? nullptr : &found->second;
}

// A task that the spin waits for, until what this returns is called.
template <class S>
std::function<void()> ReelControllerManager::HoldSpin() {
    // Registers at once, so the spin is held before the work even begins. The returned function
    // must be called exactly once: without the call the task stays for good, and a second call
    // would take away a registration of the same type that belongs to someone else.
    signalManager->RegisterWaitOnTask<S>();
    return [manager = signalManager] {
        // The function may be called late, when the manager is gone; there is then nothing left to
        // release.
        if (manager) manager->UnRegisterWaitOnTask<S>();
    };
}

// --- for the grid and the controllers

void ReelControllerManager::InitializeStickySymbolController(const std::string& mode, bool permanentWilds) {
    if (auto* found = Find(mode)) found->stickySymbolController->InitializeStickySymbolController(mode, permanentWilds);
}

// The positions are read from the symbols on the reels, so the reels of the mode must have been
// added before.
void ReelControllerManager::UpdateStickySymbolController(const std::string& mode) {
    if (auto* found = Find(mode))
        found->stickySymbolController->UpdateStickySymbolController(
            PositionsOf(found->reelController->GetVisibleSymbols()));
}

void ReelControllerManager::AddReel(const std::string& mode, Reel& reel) {
    if (auto* found = Find(mode)) found->reelController->AddReel(reel);
}

void ReelControllerManager::ClearReels(const std::string& mode) {
    if (auto* found = Find(mode)) found->reelController->ClearReels();
}

void ReelControllerManager::SetHighlightOptions(const std::string& mode, const SDF::HighlightOptions* options) {
    signalHub->Dispatch<Project::Slot::SetHighlightOptionsSignal>(mode, options);
}

void ReelControllerManager::SetDisplayReelStrips(const std::vector<std::string>& strips, int reelStripSet,
                                                 bool isRespins) {
    // Has no mode of its own and goes to the one being shown, unlike the calls above it.
    if (auto* shown = Shown()) shown->reelController->SetDisplayReelStrips(strips, reelStripSet, isRespins);
}

void ReelControllerManager::WillStopTime(int reel, float duration) {
    if (auto* shown = Shown()) shown->stickySymbolController->EndRoamingWilds(duration, reel);
}

// --- the mode being shown

void ReelControllerManager::OnSetGameType(SDF::GameType type) {
    // While a popup mode is on, the object keeps its state, so the slot can stay visible behind a
    // game of another type.
    if (!popupMode) Object().SetActive(type == SDF::GameType::SLOT);
}

void ReelControllerManager::OnSetSpinMode(const std::string& mode) {
    // An inactive object ignores the change of mode. On the way back from a wheel, the game type
    // must therefore be set before the spin mode.
    if (!Object().IsActive()) return;
    // An unknown mode does not replace the current one, but the loop below still hides the reels
    // of every mode unless a popup is on.
    if (Find(mode)) spinMode = mode;
    for (auto& [name, controllers] : spinModeToControllerDict) {
        // In a popup only the named mode is switched on. The others are left alone, so the reels
        // behind the popup stay as they were.
        if (name != mode && popupMode) continue;
        controllers.reelController->SetReelsActive(name == mode);
        controllers.stickySymbolController->SetStuckSymbolsActive(name == mode);
    }
}

// --- a spin

void ReelControllerManager::OnSpinAllReels() {
    auto* shown = Shown();
    if (!shown) return;
    // Symbols and positions are taken before anything moves, and both calls to the sticky symbols
    // come before the reels start. Afterwards the positions would be those of turning reels.
    auto symbols = shown->reelController->GetVisibleSymbols();
    auto positions = PositionsOf(symbols);
    shown->stickySymbolController->SpinBeginning(symbols);
    shown->stickySymbolController->LoadRoamingWilds(positions);
    shown->reelController->SpinAllReels(*this);
}

void ReelControllerManager::OnGameResult(const GameResultPtr& result) {
    // Kept beyond the landing, because OnDisplayStuckSymbols reads the respins from it later.
    gameResult = result;
    // The task is released by the last reel that stops. Without reels nobody would release it, so
    // it is registered only when there are some.
    if (auto* shown = Shown(); shown && !shown->reelController->GetReels().empty()) {
        signalManager->RegisterWaitOnTask<Project::Slot::GameResultSignal>(); // until the last reel has stopped
        shown->reelController->OnGameResult(*result);
        shown->stickySymbolController->OnGameResult(*result);
    } else {
        Log::Error("The mode '{}' has no reels that could land on a result", spinMode);
    }
    SignalHub::Global().Dispatch<Project::UI::SetUpdatedFlagsSignal>(result->flags_enabled, result->flags_disabled);
    if (result->delayed_stuck_symbols.empty()) return;
    // Delayed symbols belong to the main mode, even when the result came from another mode that is
    // being shown.
    if (auto* main = Find("main")) main->stickySymbolController->SetDelayedStuckSymbols(result->delayed_stuck_symbols);
}

void ReelControllerManager::OnReelStopped(int reelId) {
    auto* shown = Shown();
    if (!shown) return;
    auto& reels = *shown->reelController;
    // With individual reels each id stands for a single cell, so one symbol is stuck at its column
    // and row. Otherwise the id is the index of a reel, and all its visible symbols are handed
    // over together.
    if (reels.HasIndividualReels()) {
        auto cell = reels.GetVisibleSymbolAndIndex(reelId);
        if (cell.symbol) shown->stickySymbolController->StickNewSymbol(cell.column, *cell.symbol, cell.row);
    } else {
        shown->stickySymbolController->StickNewSymbols(reelId,
                                                       reels.GetReels().at(std::size_t(reelId))->GetVisibleSymbols());
    }
    // Has to be called once for each stop, as it also tells whether this was the last one. All
    // that follows happens once a spin.
    if (!reels.ReelStopped()) return;
    shown->stickySymbolController->AllReelsStopped();
    signalHub->Dispatch<Project::Slot::AllReelsStoppedSignal>(spinMode);
    signalHub->Dispatch<Project::Slot::SetReelDataSignal>(reels.GetReels());
    signalManager->SetSymbolPositions(gameId, reels.GetReels());
    // Released last, so that whatever the spin does next finds the stuck symbols settled and the
    // symbol positions up to date.
    signalManager->UnRegisterWaitOnTask<Project::Slot::GameResultSignal>();
}

void ReelControllerManager::OnStopAllReels() {
    auto* shown = Shown();
    // The hold is taken only if the reels can be stopped. As an argument it is evaluated before
    // the call, so the task exists by the time the reels begin to stop. Terminating, below, works
    // the same way but without the condition.
    if (shown && shown->reelController->CanReelBeStopped())
        shown->reelController->StopAllReels(HoldSpin<Project::Slot::StopAllReelsSignal>());
}

void ReelControllerManager::OnTerminateAllReels() {
    if (auto* shown = Shown())
        shown->reelController->TerminateAllReels(HoldSpin<Project::Slot::TerminateAllReelsSignal>());
}

void ReelControllerManager::OnDisplayStuckSymbols() {
    auto* shown = Shown();
    if (!shown || !gameResult || gameResult->respins_awarded <= 0) return;
    auto& global = SignalHub::Global();
    // Any index but 0 means that the respins are already running and more were won. With 2 awarded
    // at index 1 of 5, the app hears of 2 extra and the message shows 1 of 5. Index 0 is the first
    // award: the spin button is disabled, the symbols are stuck and the whole count is announced.
    if (gameResult->respin_index != 0) {
        global.Dispatch<Project::API::ExtraRespinsAwardedSignal>(gameResult->respins_awarded);
        global.Dispatch<Project::UI::DisplayRespinMessageSignal>(gameResult->respin_index, gameResult->respin_count);
        return;
    }
    global.Dispatch<Project::UI::DisableSpinButtonSignal>();
    shown->stickySymbolController->RespinAwarded(shown->reelController->GetVisibleSymbols());
    global.Dispatch<Project::API::RespinsAwardedSignal>(gameResult->respin_count);
    global.Dispatch<Project::UI::DisplayRespinsAwardedMessageSignal>(gameResult->respin_count);
}

void ReelControllerManager::OnCleanUpRoamingWilds() {
    if (auto* shown = Shown()) shown->stickySymbolController->MoveRoamingWildsToFinalLocation();
}

void ReelControllerManager::OnDisplayWins() {
    if (auto* shown = Shown()) shown->stickySymbolController->OnDisplayingWins(true);
}

void ReelControllerManager::OnDisplayWinsComplete() {
    if (auto* shown = Shown()) shown->stickySymbolController->OnDisplayingWins(false);
    // Sent whether or not a mode with reels is shown.
    SignalHub::Global().Dispatch<Project::UI::DisplayFlagsOnWinSignal>();
}

void ReelControllerManager::OnReplayStuckSymbolAnimations(const std::vector<Ref<SceneObject>>& animating) {
    if (auto* shown = Shown()) shown->stickySymbolController->ReplayStuckSymbolAnimations(animating);
}

void ReelControllerManager::OnAutoSpinning(bool isAutoSpinning) {
    if (auto* shown = Shown()) shown->reelController->SetAutoSpinning(isAutoSpinning);
}

void ReelControllerManager::OnSetTurboSpeed(float speed) {
    // Speed is set for every mode, so a mode shown later already has it. Auto spin above reaches
    // only the mode being shown.
    for (auto& [name, controllers] : spinModeToControllerDict)
        controllers.reelController->SetTurboSpeed(speed);
}

// --- questions and restored symbols

void ReelControllerManager::OnGetReels(const std::string& mode, std::vector<Ref<Reel>>& reels) {
    auto* found = Find(mode);
    if (!found) return;
    auto& own = found->reelController->GetReels();
    // Appends to what the caller passed in. For an unknown mode the vector is left untouched, so a
    // caller that started with an empty one can tell that there are no reels.
    reels.insert(reels.end(), own.begin(), own.end());
}

void ReelControllerManager::OnGetStickySymbols(const std::string& mode,
                                               std::vector<std::map<int, Ref<StuckSymbol>>>& symbols) {
    auto* found = Find(mode);
    if (!found) return;
    auto& own = found->stickySymbolController->GetStickySymbols();
    // One map for each entry of the controller's list, appended in the same way as the reels.
    symbols.insert(symbols.end(), own.begin(), own.end());
}

void ReelControllerManager::EnableIndividualReels(const std::string& mode, bool enable) {
    if (auto* found = Find(mode)) found->reelController->EnableIndividualReels(enable);
}

void ReelControllerManager::OnLoadStickySymbols(const std::string& mode, const std::vector<std::string>& symbols) {
    // The mode need not be the one being shown, but its reels must hold their symbols already,
    // since the stuck ones are matched with them.
    if (auto* found = Find(mode))
        found->stickySymbolController->LoadPreviouslyStuckSymbols(symbols, found->reelController->GetVisibleSymbols());
    else
        Log::Warning("Tried to load sticky symbols but the '{}' ReelController did not exist!", mode);
}

void ReelControllerManager::OnLoadStickySymbolsFromUpdate(const std::vector<std::string>& symbols) {
    OnLoadStickySymbols("main", symbols);
    // Loading may have made the symbols visible. While another mode is shown they are hidden again
    // so that they do not lie over its reels; OnSetSpinMode shows them once the main mode is back.
    if (auto* main = Find("main"); main && spinMode != "main")
        main->stickySymbolController->SetStuckSymbolsActive(false);
}

void ReelControllerManager::CleanUp() {
    // Covers the hidden modes too. The controllers themselves stay in the map.
    for (auto& [name, controllers] : spinModeToControllerDict) {
        controllers.reelController->CleanUp();
        controllers.stickySymbolController->ClearStuckSymbols();
    }
}

}
