/*
 * Keeps copies of symbols standing over the reels from spin to spin, and lets some of them roam.
 * InitializeStickySymbolController must come first, as it sizes the two tables by reel and row:
 * one for copies filed at a cell, one for those that roam. OnGameResult stores the ids to stick
 * and the moves to make, and the landing reels use them up; AllReelsStopped settles the moves that
 * are left. LoadRoamingWilds shifts copies from the first table to the second, and SendTo files
 * them back. Two tasks hold the spin, one for sticking animations and one for late arrivals.
 */
#include "engine/reels/mechanics/StickySymbolController.h"

#include "engine/core/signals/Slot.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/mechanics/StuckSymbol.h"
#include "engine/reels/mechanics/SymbolRoaming.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr char None = '.';
constexpr float UsualWait = 1;       // seconds after a sticking, where no animation says how long
constexpr float LateMoveTime = 0.3f; // of a roaming symbol that no landing reel has called

// Results count reels and rows from 1, so a 0 names no cell.
bool LeavesGrid(const SDF::RoamingSymbol& move) {
    return move.new_x == 0 || move.new_y == 0;
}

const SDF::SymbolData& DataOf(const StuckSymbol& stuck) {
    return *stuck.Get<SymbolHelper>()->symbolData;
}

}

StickySymbolController::StickySymbolController(Parts parts)
    : _parts(std::move(parts)), timeUntilAnimationFinish(UsualWait) {}

StickySymbolController::~StickySymbolController() = default;

void StickySymbolController::InitializeStickySymbolController(const std::string& mode, bool permanentWilds) {
    spinMode = mode;
    isPermanentWildsMode = permanentWilds;
    if (!All().empty()) Log::Error("Stuck symbols were not cleaned up before initialization");
    // One map of rows for each reel of the mode's frame; the loops over results and positions are
    // bounded by this size.
    reelIdToReelsStuckSymbols = reelIdToReelsRoamingSymbols =
        Table(_parts.gridManager->GetFrameData(mode)->reels.size());
}

Vec2 StickySymbolController::Cell() const {
    return _parts.gridManager->GetFrameData(spinMode)->Cell();
}

std::vector<Ref<StuckSymbol>> StickySymbolController::All() const {
    std::vector<Ref<StuckSymbol>> all;
    for (auto* table : {&reelIdToReelsStuckSymbols, &reelIdToReelsRoamingSymbols})
        for (auto& reel : *table)
            for (auto& [row, stuck] : reel)
                if (stuck) all.push_back(stuck);
    return all;
}

void StickySymbolController::UpdateStickySymbolController(const CellPositions& positions) {
    // The exchange stores the new positions and compares the old ones, so roaming symbols are told
    // only of a change.
    if (std::exchange(symbolPositions, positions) != positions)
        for (auto& stuck : All())
            if (auto* roaming = stuck->Get<SymbolRoaming>()) roaming->UpdateRoamingPositions(positions);
    for (std::size_t reel = 0; reel < std::min(positions.size(), reelIdToReelsStuckSymbols.size()); ++reel)
        for (auto& [row, stuck] : reelIdToReelsStuckSymbols[reel])
            if (std::size_t(row) < positions[reel].size())
                stuck->Object().SetPosition(positions[reel][std::size_t(row)]);
    for (auto& stuck : All())
        Fit(*stuck);
}

void StickySymbolController::SetStuckSymbolsActive(bool active) {
    for (auto& stuck : All())
        stuck->Object().SetActive(active);
}

// --- what a spin brings

void StickySymbolController::SpinBeginning(const SymbolGrid& visibleSymbols) {
    // Set by the result of a final spin, whose symbols therefore stay on show until this next spin
    // begins.
    bool ends = std::exchange(unstickSymbolsOnNextSpin, false);
    if (ends) {
        Log::Info("Clearing Stuck Symbols");
        ClearStuckSymbols();
        // With delayed symbols waiting, new copies take the place of the old ones just below, so
        // it is not announced that all are gone.
        if (!delayedStuckSymbols) _parts.signalManager->AllSymbolsUnstuck(spinMode);
    }
    if (auto delayed = std::exchange(delayedStuckSymbols, {})) LoadPreviouslyStuckSymbols(*delayed, visibleSymbols);
    // Last, since it exchanges the symbols on the reels.
    if (ends && std::exchange(overriddenHighlightOptions, false))
        _parts.reelControllerManager.SetHighlightOptions(spinMode, nullptr);
    OnDisplayingWins(false);
}

void StickySymbolController::OnGameResult(const SDF::GameResult& result) {
    if (result.highlight_options) {
        _parts.reelControllerManager.SetHighlightOptions(result.game_mode_name, &*result.highlight_options);
        overriddenHighlightOptions = true;
    }
    isFinalStickySpin = result.remove_stuck_symbols.value_or(false);
    // Respin 3 of 3 is the last one. An ordinary spin, 0 of 0, is kept out by the first condition.
    if ((result.respin_index > 0 && result.respin_index == result.respin_count) || result.respins_early_end) {
        Log::Info("Removing stuck symbols as this is the last respin");
        isFinalStickySpin = true;
    }
    reelIdToSymbolsToStick.clear();
    if (auto& symbols = result.newly_stuck_symbols; symbols && !symbols->empty()) {
        // Index 0 with a count above 0 is the spin that awards the respins: its symbols do not
        // stick as the reels land but wait for RespinAwarded.
        delaySymbolStickingToWinPhase = result.respin_count > 0 && result.respin_index == 0;
        for (std::size_t reel = 0; reel < std::min(symbols->size(), reelIdToReelsStuckSymbols.size()); ++reel)
            reelIdToSymbolsToStick[reel] = (*symbols)[reel];
    }
    roamingSymbols = result.roaming_symbols;
    if (isFinalStickySpin) {
        _parts.signalManager->StuckSymbolsEnding(spinMode);
        unstickSymbolsOnNextSpin = true;
    }
    // A missing list takes all copies away at once, except with permanent wilds, while an empty
    // list keeps them. Clearing also drops the pending moves stored above.
    if (!result.newly_stuck_symbols && !isPermanentWildsMode) {
        ClearStuckSymbols();
        _parts.signalManager->AllSymbolsUnstuck(spinMode);
    }
}

void StickySymbolController::SetDelayedStuckSymbols(const std::vector<std::string>& symbols) {
    delayedStuckSymbols = symbols;
    _parts.signalManager->SymbolsStuckForNextMainSpin();
}

void StickySymbolController::LoadPreviouslyStuckSymbols(const std::vector<std::string>& symbols,
                                                        const SymbolGrid& visibleSymbols) {
    // Otherwise the beginning of the next spin would take away what is loaded here.
    unstickSymbolsOnNextSpin = false;
    ClearStuckSymbols();
    auto reels = std::min({symbols.size(), visibleSymbols.size(), reelIdToReelsStuckSymbols.size()});
    // A string is a reel and its characters are the rows, so "A.B" puts A in row 0, nothing in row
    // 1 and B in row 2. These copies do not play their sticking and do not make the spin wait.
    for (std::size_t reel = 0; reel < reels; ++reel) {
        for (std::size_t row = 0; row < std::min(symbols[reel].size(), visibleSymbols[reel].size()); ++row)
            if (char id = symbols[reel][row]; id != None)
                File(reel, int(row), DisplayStuckSymbol({id}, *visibleSymbols[reel][row], false));
        UpdateSortingOrder(reel);
    }
}

void StickySymbolController::ClearStuckSymbols() {
    reelIdToSymbolsToStick.clear();
    roamingSymbols.clear();
    delaySymbolStickingToWinPhase = isFinalStickySpin = false;
    // Before the tables are emptied, since All reads the copies from them.
    for (auto& stuck : All())
        ReturnToPool(stuck);
    for (auto* table : {&reelIdToReelsStuckSymbols, &reelIdToReelsRoamingSymbols})
        for (auto& reel : *table)
            reel.clear();
    // Both tasks must be let go here, as no copy is left whose animation or arrival would do it.
    // UpdateRoamingTask relies on the tables being empty by now.
    EndWait();
    UpdateRoamingTask();
    if (_parts.gridManager) _parts.gridManager->ClearStuckSymbols(spinMode);
}

// --- sticking

void StickySymbolController::StickNewSymbols(int reel, const Symbols& visibleSymbols) {
    // A reel with nothing pending returns before the wait, so it does not hold the spin.
    if (delaySymbolStickingToWinPhase || !reelIdToSymbolsToStick.contains(std::size_t(reel))) return;
    StickPending(std::size_t(reel), visibleSymbols);
    WaitForAnimation();
}

void StickySymbolController::StickNewSymbol(int column, SceneObject& symbol, int row) {
    auto pending = reelIdToSymbolsToStick.find(std::size_t(column));
    if (delaySymbolStickingToWinPhase || pending == reelIdToSymbolsToStick.end()) return;
    auto& [reel, ids] = *pending;
    if (std::size_t(row) >= ids.size())
        return Log::Warning("Requesting symbolIndex {} at invalid position in stuckSymbolIds data", row);
    // The id is used up by putting None in its place, so a second call for the same row sticks
    // nothing.
    if (char id = std::exchange(ids[std::size_t(row)], None); id != None) {
        std::vector<Box> places;
        Stick(reel, row, id, symbol, places);
        ReportStuck(reel, places);
    }
    WaitForAnimation();
}

void StickySymbolController::RespinAwarded(const SymbolGrid& visibleSymbols) {
    // Sticks what OnGameResult held back from the landing reels. Reels whose ids are used up have
    // no entry any more.
    for (std::size_t reel = 0; reel < visibleSymbols.size(); ++reel)
        if (reelIdToSymbolsToStick.contains(reel)) StickPending(reel, visibleSymbols[reel]);
    // Not before the loop, because ReportStuck passes isFinalStickySpin on.
    delaySymbolStickingToWinPhase = isFinalStickySpin = false;
    if (WaitingOnAnimation) Log::Error("WaitingOnAnimation should be null");
    WaitForAnimation();
}

void StickySymbolController::StickPending(std::size_t reel, const Symbols& visibleSymbols) {
    // Takes the entry out of the map, so a reel's ids stick once. The callers check that there is
    // one; without it the extracted handle would be empty and have no mapped value.
    auto ids = std::move(reelIdToSymbolsToStick.extract(reel).mapped());
    std::vector<Box> places;
    for (std::size_t row = 0; row < std::min(ids.size(), visibleSymbols.size()); ++row)
        if (ids[row] != None) Stick(reel, int(row), ids[row], *visibleSymbols[row], places);
    ReportStuck(reel, places);
}

void StickySymbolController::Stick(std::size_t reel, int row, char id, SceneObject& cell, std::vector<Box>& places) {
    // The copy that is already there stays, and the new id is dropped.
    if (reelIdToReelsStuckSymbols[reel].contains(row))
        return Log::Warning(
            "Symbol {} stuck, but we already had {} stuck at that location - this could point to a server bug!", id,
            cell.Name());
    // A mismatch is only logged; the copy shows the id from the server, not the symbol in the
    // cell.
    if (cell.Name() != std::string{id})
        Log::Warning("Possible mismatch on sticky symbol - server says it should be {} but we actually have {}", id,
                     cell.Name());
    File(reel, row, DisplayStuckSymbol({id}, cell, true));
    places.push_back(Box::Around(cell.Position().XY(), Cell()));
}

void StickySymbolController::ReportStuck(std::size_t reel, const std::vector<Box>& places) {
    UpdateSortingOrder(reel);
    _parts.signalManager->SymbolsStuck(spinMode, places, isFinalStickySpin);
    // Gets the whole table of filed copies, not just the new ones; roaming symbols are not in it.
    _parts.gridManager->SymbolsStuck(spinMode, reelIdToReelsStuckSymbols);
}

// One task, however many symbols stick: each sticking starts the wait anew.
void StickySymbolController::WaitForAnimation() {
    // Only the timer starts again. A second registration would be left over, since EndWait
    // releases one.
    if (WaitingOnAnimation)
        WaitingOnAnimation->Stop();
    else
        _parts.signalManager->RegisterWaitOnTask<Project::Slot::StuckSymbolsSignal>();
    // The time is that of the last copy whose sticking animation gave one, or UsualWait.
    WaitingOnAnimation = After(_work, timeUntilAnimationFinish, [this] { EndWait(); });
}

void StickySymbolController::EndWait() {
    // Also without a running wait, so that the time of one sticking does not carry over to the
    // next.
    timeUntilAnimationFinish = UsualWait;
    // Both the timer and ClearStuckSymbols come here. Whoever is second finds no handle, so the
    // task is released once for each registration.
    auto wait = std::exchange(WaitingOnAnimation, {});
    if (!wait) return;
    wait->Stop();
    if (_parts.signalManager) _parts.signalManager->UnRegisterWaitOnTask<Project::Slot::StuckSymbolsSignal>();
}

// --- the copies

StuckSymbol& StickySymbolController::DisplayStuckSymbol(const std::string& id, SceneObject& cell, bool sticks) {
    auto& pool = *_parts.symbolPoolManager;
    // The "stuck" animation is asked first, and "stick" only where the pool has no time for it.
    auto toNextLoop = pool.GetTimeToNextSymbolAnimationLoop(spinMode, id, "stuck");
    if (!toNextLoop) toNextLoop = pool.GetTimeToNextSymbolAnimationLoop(spinMode, id, "stick");

    // The value text is taken over only from a cell that shows the same symbol; that of another
    // symbol would not belong to this copy.
    auto* symbol =
        pool.GetSymbolObject(spinMode, id, false, cell.Name() == id ? cell.Get<SymbolHelper>()->ValueText() : "");
    if (!symbol) {
        Log::Warning("Symbol {} doesn't exist, so generated a random symbol", id);
        symbol = pool.GetRandomSymbol(spinMode);
    }
    symbol->SetParent(&_parts.reelControllerManager.Object(), false); // where no reel carries it along
    symbol->SetPosition(cell.Position());
    symbol->SetActive(true);
    auto& stuck = symbol->GetOrAdd<StuckSymbol>();
    stuck.Hold(_parts.font.get());
    Fit(stuck);
    auto seconds = stuck.Animate(sticks, toNextLoop);
    // Copies that are merely loaded leave the wait alone. Where several stick together, the last
    // one with a time decides.
    if (sticks && seconds) timeUntilAnimationFinish = *seconds;
    return stuck;
}

// In place of one that is there.
void StickySymbolController::File(std::size_t reel, int row, StuckSymbol& stuck) {
    // For a free cell the table makes an empty Ref first, which ReturnToPool passes over.
    ReturnToPool(std::exchange(reelIdToReelsStuckSymbols[reel][row], &stuck));
}

void StickySymbolController::Fit(StuckSymbol& stuck) const {
    Reel::ScaleSymbol(stuck.Object(), *_parts.symbolPoolManager, spinMode, Cell());
    stuck.FitPlate(Cell());
}

void StickySymbolController::UpdateSortingOrder(std::size_t reel) {
    bool upwards = _parts.definition->zsort_order == SDF::ZSortOrder::TOP_TO_BOTTOM;
    int rows = _parts.definition->reel_symbol_heights[reel];
    // Each row has a block of StuckSymbol::Orders to itself, so the parts of two copies do not
    // mix. With three rows and TOP_TO_BOTTOM, row 0 gets factor 2 and row 2 factor 0, which puts
    // the upper copy in front; otherwise the lower one is.
    for (auto& [row, stuck] : reelIdToReelsStuckSymbols[reel])
        stuck->SetOrder(SortingOrderManager::GetMaxOrder() + StuckSymbol::Orders * (upwards ? rows - 1 - row : row));
}

void StickySymbolController::ReturnToPool(const Ref<StuckSymbol>& stuck) {
    // File and TakeRoaming can hand over an empty Ref, and a symbol that is being destroyed must
    // not go back for reuse.
    if (!stuck || stuck->Object().IsDestroying() || !_parts.symbolPoolManager) return;
    _parts.symbolPoolManager->ReturnSymbolObject(stuck->Object());
    stuck->Release();
}

// --- wins play other animations on them

void StickySymbolController::OnDisplayingWins(bool displaying) {
    displayingWins = displaying;
    // An empty list excepts no copy, so all of them go back to their loops once the wins are over.
    if (!displaying) LoopAllBut({});
}

void StickySymbolController::ReplayStuckSymbolAnimations(const Symbols& animating) {
    // During wins, the copies that take part keep their animation and the rest loop.
    if (displayingWins) LoopAllBut(animating);
}

void StickySymbolController::LoopAllBut(const Symbols& animating) {
    for (auto& stuck : All())
        if (std::ranges::find(animating, stuck->symbol) == animating.end()) stuck->LoopAgain();
}

// --- roaming

void StickySymbolController::LoadRoamingWilds(const CellPositions& positions) {
    roamingSymbols.clear();
    symbolPositions = positions;
    int order = SortingOrderManager::GetMaxOrder() * 2; // over those that stay, each over the one before
    // Goes over a copy of the reel's map, because extracting a row from the map being walked would
    // invalidate its iterator.
    for (std::size_t reel = 0; reel < reelIdToReelsStuckSymbols.size(); ++reel)
        for (auto& [row, stuck] : std::map(reelIdToReelsStuckSymbols[reel])) {
            if (DataOf(*stuck).roaming_type == SDF::RoamingType::NONE) continue;
            stuck->Object().GetOrAdd<SymbolRoaming>().StartRoamingAnimation(positions);
            stuck->SetOrder(order += StuckSymbol::Orders);
            // The key stays the row it started from. TakeRoaming finds it by that, and
            // AllReelsStopped sends it back there if no move names it.
            reelIdToReelsRoamingSymbols[reel].insert(reelIdToReelsStuckSymbols[reel].extract(row));
        }
    UpdateRoamingTask();
    // Told again, since the cells that the roaming symbols left are no longer in this table.
    if (_parts.gridManager) _parts.gridManager->SymbolsStuck(spinMode, reelIdToReelsStuckSymbols);
}

void StickySymbolController::EndRoamingWilds(float duration, int reel) {
    // The list is emptied and rebuilt from the moves that are not for this reel. Reels count from
    // 0 here and from 1 in the moves, so reel 2 takes those with new_x 3. Moves out of the grid
    // are kept for AllReelsStopped, and one whose symbol is not found is dropped.
    for (auto& move : std::exchange(roamingSymbols, {}))
        if (move.new_x != reel + 1 || LeavesGrid(move))
            roamingSymbols.push_back(move);
        else if (auto stuck = TakeRoaming(move))
            SendTo(*stuck, move, duration);
    UpdateRoamingTask();
}

// No symbol roams on. One that the result does not name goes back to where it came from.
void StickySymbolController::AllReelsStopped() {
    // The named moves come first, as they take their symbols out of the roaming table; whatever
    // the loop after this one finds there has no move.
    for (auto& move : std::exchange(roamingSymbols, {})) {
        auto stuck = TakeRoaming(move);
        if (LeavesGrid(move))
            ReturnToPool(stuck);
        else if (stuck)
            SendTo(*stuck, move, LateMoveTime);
    }
    for (std::size_t reel = 0; reel < reelIdToReelsRoamingSymbols.size(); ++reel)
        for (auto& [row, stuck] : std::exchange(reelIdToReelsRoamingSymbols[reel], {}))
            SendTo(*stuck, {.new_x = int(reel) + 1, .new_y = row + 1}, LateMoveTime);
    UpdateRoamingTask();
}

// The result counts from 1 and the table from 0: old_x 2 and old_y 3 take row 2 of reel 1.
// Extracting it means that a symbol follows one move only. A place outside the table, or one
// without a symbol, gives an empty Ref.
Ref<StuckSymbol> StickySymbolController::TakeRoaming(const SDF::RoamingSymbol& move) {
    if (move.old_x < 1 || std::size_t(move.old_x) > reelIdToReelsRoamingSymbols.size() || move.old_y < 1) return {};
    auto found = reelIdToReelsRoamingSymbols[std::size_t(move.old_x - 1)].extract(move.old_y - 1);
    return found ? found.mapped() : Ref<StuckSymbol>();
}

void StickySymbolController::SendTo(StuckSymbol& stuck, const SDF::RoamingSymbol& move, float duration) {
    // The copy is filed under the cell that EndAnimation returns, without waiting for the
    // callback, and one already filed there goes to the pool. The callback then checks whether the
    // spin still has to wait.
    auto& end = stuck.Get<SymbolRoaming>()->EndAnimation(move, duration, Bound(_work, [this] { UpdateRoamingTask(); }));
    File(std::size_t(end.x - 1), end.y - 1, stuck);
}

// The spin waits for those that arrive after their reel.
void StickySymbolController::UpdateRoamingTask() {
    // Both tables count, because SendTo files a symbol with those that stay while it may still be
    // on its way. Symbols that stop WithSpinEnding do not hold the spin.
    bool waits = std::ranges::any_of(All(), [](auto& stuck) {
        auto* roaming = stuck->template Get<SymbolRoaming>();
        return roaming && roaming->IsOnItsWay() &&
               DataOf(*stuck).roaming_wilds_stop_state != SDF::RoamingStopType::WithSpinEnding;
    });
    // Acts on a change only, so registering and releasing stay paired however often this is
    // called.
    if (std::exchange(registeredToWaitForRoamingSymbols, waits) == waits || !_parts.signalManager) return;
    if (waits)
        _parts.signalManager->RegisterWaitOnTask<Project::Slot::DisplayPreWinsStage1Signal>();
    else
        _parts.signalManager->UnRegisterWaitOnTask<Project::Slot::DisplayPreWinsStage1Signal>();
}

void StickySymbolController::MoveRoamingWildsToFinalLocation() {
    for (auto& stuck : All())
        if (auto* roaming = stuck->Get<SymbolRoaming>()) roaming->MoveToFinalLocation();
    // LoadRoamingWilds raised the roaming copies above the others; those that are filed again get
    // the order of their row.
    for (std::size_t reel = 0; reel < reelIdToReelsStuckSymbols.size(); ++reel)
        UpdateSortingOrder(reel);
}

}
