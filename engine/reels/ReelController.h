// Drives the reels of one slot mode through a spin: ClassicReelController scrolls them, CollapsingReelController drops
// symbols into place. Its routines run on the reel controller manager.
#pragma once

#include "engine/core/result/GameResult.h"
#include "engine/core/signals/Types.h"
#include "engine/reels/Reel.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace KVR::SlotEngine::Client {

class ReelControllerManager;
class SignalManager;

class ReelController {
public:
    // Makes the one that the mode's spin experience asks for. Set by those who have them.
    static inline std::function<std::unique_ptr<ReelController>(const SDF::SlotGameDefinition&)> Make;

    virtual ~ReelController() = default;
    virtual void Initialize(const std::string& mode, const SDF::GameMode& definition, SignalManager& signalManager) = 0;
    virtual void CleanUp() = 0;

    const std::vector<Ref<Reel>>& GetReels() const { return reels; } // with individual reels, one a cell
    void AddReel(Reel& reel) { reels.push_back(&reel); }
    void ClearReels() { reels.clear(); }
    virtual void SetReelsActive(bool active) = 0;
    virtual SymbolGrid GetVisibleSymbols() const = 0; // a list a column
    struct Cell {
        int column = 0;
        Ref<SceneObject> symbol;
        int row = 0;
    };
    virtual Cell GetVisibleSymbolAndIndex(int reelId) const = 0; // of an individual reel

    bool HasIndividualReels() const { return individualReels; }
    virtual void EnableIndividualReels(bool enable) { individualReels = enable; }
    void SetTurboSpeed(float speed) { turboSpeed = speed; } // divides every time
    virtual void SetAutoSpinning(bool isAutoSpinning) = 0;
    virtual void SetDisplayReelStrips(const std::vector<std::string>& strips, int reelStripSet, bool isRespins) = 0;

    virtual void SpinAllReels(ReelControllerManager& manager) = 0;
    virtual void OnGameResult(const SDF::GameResult& result) = 0; // the reels land on it
    virtual bool ReelStopped() = 0;                               // counts one; true when it was the last
    virtual bool CanReelBeStopped() const = 0;                    // false while nothing spins
    // The callbacks come once, when all reels are down, maybe within the call.
    virtual void StopAllReels(std::function<void()> whenStopped) = 0;
    virtual void TerminateAllReels(std::function<void()> whenStopped) = 0;

protected:
    std::vector<Ref<Reel>> reels;
    bool individualReels = false;
    float turboSpeed = 1;
};

}
