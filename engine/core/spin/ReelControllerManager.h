// Stands between the spin cycle and the reels of one game: has the controllers of every slot mode, hands the cycle's
// signals to those of the mode being shown, and holds the cycle until the last reel is down.
#pragma once

#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/ReelController.h"
#include "engine/reels/mechanics/StickySymbolController.h"

namespace KVR::SlotEngine::Client {

class ReelControllerManager : public Component {
public:
    Routine Initialize(std::shared_ptr<SDF::Root> definition, Ref<SymbolPoolManager> symbolPoolManager,
                       Ref<GridManager> gridManager);

    // For a mode without controllers these do nothing.
    void InitializeStickySymbolController(const std::string& mode, bool permanentWilds);
    void UpdateStickySymbolController(const std::string& mode); // the grid has moved
    void AddReel(const std::string& mode, Reel& reel);
    void ClearReels(const std::string& mode);
    void EnableIndividualReels(const std::string& mode, bool enable);
    void CleanUp(); // the machine is left, or its grid made anew
    void SetHighlightOptions(const std::string& mode, const SDF::HighlightOptions* options); // none: the mode's own
    // For the mode being shown.
    void SetDisplayReelStrips(const std::vector<std::string>& strips, int reelStripSet, bool isRespins);
    void WillStopTime(int reel, float duration); // the reel lands in that many seconds

protected:
    void Awake() override;
    void OnDestroy() override { CleanUp(); }

private:
    struct Controllers {
        std::unique_ptr<ReelController> reelController;
        std::unique_ptr<StickySymbolController> stickySymbolController;
    };
    Controllers* Find(const std::string& mode);
    Controllers* Shown() { return Find(spinMode); }

    void OnSetGameType(SDF::GameType type);
    void OnSetSpinMode(const std::string& mode);
    void OnReelStopped(int reelId);
    void OnGameResult(const GameResultPtr& result);
    void OnSpinAllReels();
    void OnStopAllReels();
    void OnTerminateAllReels();
    void OnGetReels(const std::string& mode, std::vector<Ref<Reel>>& reels);
    void OnGetStickySymbols(const std::string& mode, std::vector<std::map<int, Ref<StuckSymbol>>>& symbols);
    void OnLoadStickySymbols(const std::string& mode, const std::vector<std::string>& symbols);
    void OnLoadStickySymbolsFromUpdate(const std::vector<std::string>& symbols);
    void OnDisplayStuckSymbols();
    void OnReplayStuckSymbolAnimations(const std::vector<Ref<SceneObject>>& animating);
    void OnDisplayWins();
    void OnDisplayWinsComplete();
    void OnCleanUpRoamingWilds();
    void OnAutoSpinning(bool isAutoSpinning);
    void OnSetTurboSpeed(float speed);

    template <class S>
    std::function<void()> HoldSpin();

    Asset<Font> stuckSymbolFont;
    std::map<std::string, Controllers> spinModeToControllerDict;
    std::string spinMode; // the last one with reels: a wheel may lie over them
    bool popupMode = false;
    int gameId = 0;
    SignalHub* signalHub = nullptr;
    Ref<SignalManager> signalManager;
    GameResultPtr gameResult;
};

}
