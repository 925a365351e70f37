// The symbols of one slot mode that stay in their cells over several spins, or roam over the grid meanwhile. When the
// server says so. This one is for modes in which none do.
#pragma once

#include "engine/core/result/GameResult.h"
#include "engine/core/signals/Types.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Runtime {
class Font;
}

namespace KVR::SlotEngine::Client {

class GridManager;
class ReelControllerManager;
class SignalManager;
class SymbolPoolManager;

class StickySymbolController {
public:
    struct Parts {
        ReelControllerManager& reelControllerManager;
        std::shared_ptr<SDF::SlotGameDefinition> definition;
        SignalManager& signalManager;
        Ref<GridManager> gridManager;
        Ref<SymbolPoolManager> symbolPoolManager;
        Asset<Font> font; // of the values on stuck symbols
    };
    // Set by those who have symbols that stay.
    static inline std::function<std::unique_ptr<StickySymbolController>(const Parts&)> Make = [](const Parts&) {
        return std::make_unique<StickySymbolController>();
    };

    using Positions = std::vector<std::vector<Vec3>>; // of the visible cells, a list a reel

    virtual ~StickySymbolController() = default;
    virtual void InitializeStickySymbolController(const std::string& /*mode*/, bool /*permanentWilds*/) {}
    virtual void UpdateStickySymbolController(const std::string& /*mode*/, const Positions&) {}
    // For each reel, its stuck symbols by row.
    virtual std::vector<std::map<int, Ref<StuckSymbol>>> GetStickySymbols() const { return {}; }

    virtual void SpinBeginning(const SymbolGrid& /*visibleSymbols*/) {}
    virtual void LoadRoamingWilds(const Positions&) {}
    virtual void OnGameResult(const SDF::GameResult&) {}
    virtual void SetDelayedStuckSymbols(const std::vector<std::string>& /*symbols*/) {} // for the next main spin
    virtual void StickNewSymbols(int /*reel*/, const std::vector<Ref<SceneObject>>& /*visibleSymbols*/) {}
    virtual void StickNewSymbol(int /*column*/, SceneObject& /*symbol*/, int /*row*/) {}
    virtual void EndRoamingWilds(float /*duration*/, int /*reel*/) {}
    virtual void RespinAwarded(const SymbolGrid& /*visibleSymbols*/) {}
    virtual void MoveRoamingWildsToFinalLocation() {}
    virtual void OnDisplayingWins(bool /*displaying*/) {}
    virtual void ReplayStuckSymbolAnimations(const std::vector<Ref<SceneObject>>& /*animating*/) {}
    // One text a reel, "." for none.
    virtual void LoadPreviouslyStuckSymbols(const std::vector<std::string>& /*symbols*/,
                                            const SymbolGrid& /*visible*/) {}
    virtual void SetStuckSymbolsActive(bool /*active*/) {}
    virtual void ClearStuckSymbols() {}
};

}
