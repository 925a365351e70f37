/*
 * Runs the spin of each reel as a routine: the reel gives up its symbols, waits until all reels
 * are empty and either a result has come or the spin is being terminated, then drops new symbols
 * in. The routines share one count of empty reels, so SpinAllReels resets it before a spin starts
 * from idle.
 */
#include "engine/reels/CollapsingReelController.h"

#include "engine/reels/CollapsingReel.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

void CollapsingReelController::Initialize(const std::string& mode, const SDF::SlotGameDefinition& definition) {
    ReelController::Initialize(mode, definition);
    if (auto& options = definition.collapse_options) collapseBeforeSpin = options->collapse_before_spin.value_or(false);
}

void CollapsingReelController::SpinAllReels(ReelControllerManager& manager) {
    if (controllerState == IDLE) {
        collapsedDisplayedSymbolsComplete = 0;
        isTerminating = false;
    }
    ReelController::SpinAllReels(manager);
}

Routine CollapsingReelController::SpinReel(int index, int startTime) {
    auto* reel = dynamic_cast<CollapsingReel*>(reels[std::size_t(index)].Get());
    if (!reel) {
        Log::Error("CollapsingReelController:SpinReel Can't spin reel, attempted to use the wrong reel type");
        co_return;
    }
    float delay = turboSpeed.Seconds(float(startTime) / 1000);
    if (collapseBeforeSpin) co_await turboSpeed.Wait(delay);
    reel->CollapseDisplayedSymbols([this] { ++collapsedDisplayedSymbolsComplete; });
    co_await Until(
        [this] { return collapsedDisplayedSymbolsComplete >= ReelCount() && (resultPacketReceived || isTerminating); });
    // All routines leave the wait above together, so the stagger has to be applied again here. A
    // start time of 200 is 0.2 s before turboSpeed adjusts it.
    co_await turboSpeed.Wait(delay);
    reel->SetSpinResults(resultPacketReceived ? reelSymbolSets[std::size_t(index)] : Reel::ResultSymbols());
    reel->Spin();
}

// Without a result the reels fill with symbols of their strips.
Routine CollapsingReelController::TerminatingAllReels() {
    isTerminating = true;
    if (controllerState != IDLE) co_await Until([this] { return controllerState == IDLE; });
}

}
