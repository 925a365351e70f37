// The symbols of one slot mode that stay in their cells over several spins, or roam over the grid meanwhile. When the
// server says so.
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
    // Set by those who have it.
    static inline std::function<std::unique_ptr<StickySymbolController>(const Parts&)> Make;

    using Positions = std::vector<std::vector<Vec3>>; // of the visible cells, a list a reel

    virtual ~StickySymbolController() = default;
    virtual void InitializeStickySymbolController(const std::string& mode, bool permanentWilds) = 0;
    virtual void UpdateStickySymbolController(const std::string& mode, const Positions& positions) = 0;
    // For each reel, its stuck symbols by row.
    virtual const std::vector<std::map<int, Ref<StuckSymbol>>>& GetStickySymbols() const = 0;

    virtual void SpinBeginning(const SymbolGrid& visibleSymbols) = 0;
    virtual void LoadRoamingWilds(const Positions& positions) = 0;
    virtual void OnGameResult(const SDF::GameResult& result) = 0;
    virtual void SetDelayedStuckSymbols(const std::vector<std::string>& symbols) = 0; // for the next main spin
    virtual void StickNewSymbols(int reel, const std::vector<Ref<SceneObject>>& visibleSymbols) = 0;
    virtual void StickNewSymbol(int column, SceneObject& symbol, int row) = 0;
    virtual void EndRoamingWilds(float duration, int reel) = 0;
    virtual void RespinAwarded(const SymbolGrid& visibleSymbols) = 0;
    virtual void MoveRoamingWildsToFinalLocation() = 0;
    virtual void OnDisplayingWins(bool displaying) = 0;
    virtual void ReplayStuckSymbolAnimations(const std::vector<Ref<SceneObject>>& animating) = 0;
    // One text a reel, "." for none.
    virtual void LoadPreviouslyStuckSymbols(const std::vector<std::string>& symbols, const SymbolGrid& visible) = 0;
    virtual void SetStuckSymbolsActive(bool active) = 0;
    virtual void ClearStuckSymbols() = 0;
};

}
