// The symbols of one slot mode that stay in their cells over several spins, or roam over the grid meanwhile. The server
// says which, and until when. Each is a copy that lies over its cell while the reels spin below it.
#pragma once

#include "engine/core/result/GameResult.h"
#include "engine/core/signals/Types.h"
#include "engine/reels/mechanics/RoamingGrid.h"
#include "runtime/core/Routine.h"

namespace Runtime {
class Font;
}

namespace KVR::SlotEngine::Client {

class ReelControllerManager;
class SignalManager;
class SymbolPoolManager;

class StickySymbolController {
public:
    struct Parts {
        ReelControllerManager& reelControllerManager;
        std::shared_ptr<SDF::SlotGameDefinition> definition;
        Ref<SignalManager> signalManager;
        Ref<GridManager> gridManager;
        Ref<SymbolPoolManager> symbolPoolManager;
        Asset<Font> font; // of the values on stuck symbols
    };
    using Table = std::vector<std::map<int, Ref<StuckSymbol>>>; // for each reel, its symbols by row
    using Symbols = std::vector<Ref<SceneObject>>;

    explicit StickySymbolController(Parts parts);
    ~StickySymbolController();
    void InitializeStickySymbolController(const std::string& mode, bool permanentWilds);
    void UpdateStickySymbolController(const CellPositions& positions); // the grid has moved
    const Table& GetStickySymbols() const { return reelIdToReelsStuckSymbols; }

    // --- a spin, in this order
    void SpinBeginning(const SymbolGrid& visibleSymbols);
    void LoadRoamingWilds(const CellPositions& positions);
    void OnGameResult(const SDF::GameResult& result);
    void EndRoamingWilds(float duration, int reel); // the reel lands in that many seconds
    void StickNewSymbols(int reel, const Symbols& visibleSymbols);
    void StickNewSymbol(int column, SceneObject& symbol, int row); // where each cell is a reel
    void AllReelsStopped();
    void MoveRoamingWildsToFinalLocation();
    void RespinAwarded(const SymbolGrid& visibleSymbols);
    void OnDisplayingWins(bool displaying);
    void ReplayStuckSymbolAnimations(const Symbols& animating);

    // --- symbols that did not land here: one text a reel, "." for none
    void SetDelayedStuckSymbols(const std::vector<std::string>& symbols); // for the next spin
    void LoadPreviouslyStuckSymbols(const std::vector<std::string>& symbols, const SymbolGrid& visibleSymbols);

    void SetStuckSymbolsActive(bool active);
    void ClearStuckSymbols();

private:
    void StickPending(std::size_t reel, const Symbols& visibleSymbols);
    void Stick(std::size_t reel, int row, char id, SceneObject& cell, std::vector<Box>& places);
    void ReportStuck(std::size_t reel, const std::vector<Box>& places);
    void WaitForAnimation();
    void EndWait();
    StuckSymbol& DisplayStuckSymbol(const std::string& id, SceneObject& cell, bool sticks);
    void File(std::size_t reel, int row, StuckSymbol& stuck);
    void Fit(StuckSymbol& stuck) const;
    void UpdateSortingOrder(std::size_t reel);
    void ReturnToPool(const Ref<StuckSymbol>& stuck);
    void LoopAllBut(const Symbols& animating);

    Ref<StuckSymbol> TakeRoaming(const SDF::RoamingSymbol& move);
    void SendTo(StuckSymbol& stuck, const SDF::RoamingSymbol& move, float duration);
    void UpdateRoamingTask();

    Vec2 Cell() const;
    std::vector<Ref<StuckSymbol>> All() const; // stuck and roaming

    Parts _parts;
    std::string spinMode = "main";
    Table reelIdToReelsStuckSymbols;
    Table reelIdToReelsRoamingSymbols; // by the cell that they left
    std::map<std::size_t, std::string> reelIdToSymbolsToStick;
    std::optional<std::vector<std::string>> delayedStuckSymbols;
    std::vector<SDF::RoamingSymbol> roamingSymbols; // moves of the result that have not begun
    CellPositions symbolPositions;
    bool isPermanentWildsMode = false;          // they stay although a result says nothing of them
    bool delaySymbolStickingToWinPhase = false; // all at once, when respins are awarded
    bool isFinalStickySpin = false;
    bool unstickSymbolsOnNextSpin = false;
    bool overriddenHighlightOptions = false;
    bool displayingWins = false;
    bool registeredToWaitForRoamingSymbols = false;
    float timeUntilAnimationFinish;
    std::optional<TimerHandle> WaitingOnAnimation; // it holds a task
    Owner _work;
};

}
