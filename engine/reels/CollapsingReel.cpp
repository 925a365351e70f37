/*
 * Moves symbols under gravity in two kinds of drop: one clears out what the reel shows, the other
 * brings in its next symbols. Both go through StartDrop, which stages the reel's children, the
 * last one first, with an end height for each. Update then drives Fall, which moves what is
 * falling, releases the next staged symbol when it is due, and reports once both lists are empty.
 * Results must be set before Spin, which uses them up.
 */
#include "engine/reels/CollapsingReel.h"

#include "engine/core/signals/Audio.h"
#include "engine/core/signals/Slot.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(CollapsingReel, Reel, collapseGravity, collapseSpacingDelay, collapseBeforeSpin)

namespace {

constexpr float CellsAboveAtStart = 0.25f, CellsBelowAtEnd = 1.5f;
const std::vector<std::string> ImpactAnimations{"drop"};

}

void CollapsingReel::Initialize(int id, const SDF::SlotGameDefinition& definition, SymbolPoolManager& pool) {
    Reel::Initialize(id, definition, pool);
    if (auto& options = definition.collapse_options) {
        collapseSpacingDelay = options->collapse_spacing_delay.value_or(collapseSpacingDelay);
        collapseGravity = options->collapse_gravity.value_or(collapseGravity);
        collapseBeforeSpin = options->collapse_before_spin.value_or(collapseBeforeSpin);
    }
    fCollapseSpacingDelay = float(collapseSpacingDelay) / 1000;
    // Slam overwrites fSpinSpeed, so CleanUp needs this copy to restore it.
    fPreviousSpeed = fSpinSpeed;
}

void CollapsingReel::CleanUp() {
    // Both lists refer to children of the reel, so they are emptied before the base class cleans
    // up. Without its callback, a drop that is cut short reports nothing.
    stagedSymbols.clear();
    collapsingSymbols.clear();
    collapsedSymbolsCallback = nullptr;
    fSpinSpeed = fPreviousSpeed;
    Reel::CleanUp();
}

// --- a spin

void CollapsingReel::CollapseDisplayedSymbols(std::function<void()> done) {
    // With a drop, done runs from a later Update; without one, it runs before this call returns.
    if (collapseBeforeSpin) return StartDrop(true, std::move(done));
    ReturnAllSymbols();
    done();
}

void CollapsingReel::Spin() {
    ReturnAllSymbols();
    LoadSymbolsOffscreen();
    sortingOrderManager.ZOrderReel();
    StartDrop(false, [this] { signalHub->Dispatch<Project::Slot::ReelStoppedSignal>(reelId); });
}

void CollapsingReel::Slam() {
    if (reelState != LOCKED) fSpinSpeed = fSlamSpeed;
}

void CollapsingReel::StopSpin() {
    if (reelState == SPINNING || reelState == ANTICIPATING) reelState = STOPPING;
}

void CollapsingReel::ReturnAllSymbols() {
    while (Object().ChildCount() > 0)
        ReturnSymbol(Object().Child(Object().ChildCount() - 1));
}

// The last entry of a result is the symbol above the window, which this reel never shows.
void CollapsingReel::LoadSymbolsOffscreen() {
    auto results = std::exchange(resultSymbols, {});
    if (!results.empty()) results.pop_back();
    // The front entry is the lowest. For 3 rows, a result of 5 has lost its last entry above and
    // loses its first here; a short one is filled up at the same end.
    while (int(results.size()) > reelHeight)
        results.pop_front();
    while (int(results.size()) < reelHeight)
        results.push_front({displayStrip.IsEmpty() ? "" : displayStrip.Next(), {}});

    for (auto& [id, value] : results) {
        auto& symbol = MakeResultSymbol(id, value, false);
        symbol.SetPosition(Object().Position() + Vec3{0, cell.y * CellsAboveAtStart});
        ScaleSymbol(symbol, *symbolPoolManager, spinMode, cell);
        symbol.SetAsFirstSibling();
    }
}

// --- falling

void CollapsingReel::StartDrop(bool isClearing, std::function<void()> done) {
    clearingSymbols = isClearing;
    collapsedSymbolsCallback = std::move(done);
    stagedSymbols.clear();
    collapsingSymbols.clear();
    for (int row = Object().ChildCount(); row-- > 0;) {
        // Counted from the reel's own position, a cell above its first row. With 3 rows, children
        // 2, 1 and 0 stop 3, 2 and 1 cells below it, while a clearing drop takes each of them 4.5
        // cells down.
        float cellsDown = isClearing ? float(reelHeight) + CellsBelowAtEnd : float(row + 1);
        stagedSymbols.push_back({&Object().Child(row), Object().Position().y - cell.y * cellsDown, fSpinSpeed});
    }
    fCurCollapseSpacingTime = fCollapseSpacingDelay; // the first one does not wait
    reelState = SPINNING;
}

void CollapsingReel::Update() {
    if (reelState == SPINNING && !turboSpeed.IsHeld()) Fall(Time::Delta());
    if (std::exchange(zOrderReelRefresh, false)) sortingOrderManager.ZOrderReel();
}

void CollapsingReel::Fall(float seconds) {
    for (auto falling = collapsingSymbols.begin(); falling != collapsingSymbols.end();)
        falling = Move(*falling, seconds) ? collapsingSymbols.erase(falling) : falling + 1;
    if (!stagedSymbols.empty()) ReleaseNext(seconds);
    if (!collapsingSymbols.empty() || !stagedSymbols.empty()) return;
    // Taken out before it runs, so a drop reports once. A reel without symbols gets here on its
    // first Fall.
    if (auto done = std::exchange(collapsedSymbolsCallback, {})) done();
    if (reelState == SPINNING) reelState = LOCKED; // the last reel is idle already
}

bool CollapsingReel::Move(CollapsingSymbol& falling, float seconds) {
    auto& symbol = *falling.symbol;
    falling.fCurrentSpinSpeed += collapseGravity * seconds;
    float speed = turboSpeed.Of(falling.fCurrentSpinSpeed);
    Vec3 position = symbol.Position();
    // The clamp stops a long frame from overshooting: from 10 at speed 60 for 0.1 s towards 7
    // gives 7, not 4.
    position.y = std::max(position.y - speed * seconds, falling.yEndPos);
    symbol.SetPosition(position);

    bool hasArrived = position.y <= falling.yEndPos;
    Smear(symbol, hasArrived ? 0 : speed);
    if (hasArrived && !clearingSymbols && !IsDisabled()) {
        SignalHub::Global().Dispatch<Project::Audio::CollapseLandingSoundSignal>();
        signalHub->Dispatch<Project::Slot::PlayAnimationOneShotSignal>(std::vector{falling.symbol}, ImpactAnimations,
                                                                       false, false);
    }
    return hasArrived;
}

void CollapsingReel::ReleaseNext(float seconds) {
    // The timer is checked before time is added: with a delay of 0.15 s and frames of 0.1 s it
    // reads 0.1, then 0.2, and the third frame releases. A delay of 0 releases one symbol a frame.
    if (fCurCollapseSpacingTime < fCollapseSpacingDelay) {
        fCurCollapseSpacingTime += seconds;
        return;
    }
    fCurCollapseSpacingTime = 0;
    if (!IsDisabled()) SignalHub::Global().Dispatch<Project::Audio::CollapseDroppingSoundSignal>();
    collapsingSymbols.push_back(stagedSymbols.front());
    stagedSymbols.pop_front();
}

}
