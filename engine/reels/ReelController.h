// Drives the reels of one slot mode through a spin: starts each after its delay, gives it the result symbols that it
// lands on, and knows when the last one is down.
#pragma once

#include "engine/core/result/GameResult.h"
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
    // Makes the one that the mode's spin experience asks for. Tests put in their own.
    static std::function<std::unique_ptr<ReelController>(const SDF::SlotGameDefinition&)> Make;

    virtual ~ReelController() = default;
    virtual void Initialize(const std::string& mode, const SDF::SlotGameDefinition& definition);
    virtual void CleanUp(); // the machine is left: ends the spin and forgets the reels

    const std::vector<Ref<Reel>>& GetReels() const { return reels; } // with individual reels, one a cell
    void AddReel(Reel& reel) { reels.push_back(&reel); }
    void ClearReels() { reels.clear(); }
    virtual void SetReelsActive(bool active);
    SymbolGrid GetVisibleSymbols() const; // a list a column
    struct Cell {
        int column = 0;
        Ref<SceneObject> symbol;
        int row = 0;
    };
    Cell GetVisibleSymbolAndIndex(int reelId) const; // of an individual reel

    bool HasIndividualReels() const { return individualReels; }
    void EnableIndividualReels(bool enable) { individualReels = enable; }
    void SetTurboSpeed(float speed) { turboSpeed.Set(speed); }
    void SetAutoSpinning(bool autoSpinning);
    // Too few strips are used again and again.
    void SetDisplayReelStrips(const std::vector<std::string>& strips, int stripSet, bool isRespins);

    virtual void SpinAllReels(ReelControllerManager& manager);
    virtual void OnGameResult(const SDF::GameResult& result); // the reels land on it
    bool ReelStopped();                                       // counts one; true when it was the last
    bool CanReelBeStopped() const { return controllerState != IDLE; }
    // The callbacks come once, when all reels are down or the machine is left, maybe within the call.
    void StopAllReels(std::function<void()> whenStopped);
    void TerminateAllReels(std::function<void()> whenStopped); // there is no result

protected:
    enum ReelControllerState { IDLE, SPINNING, WAITING, SLAMMING };

    virtual Routine SpinReel(int reel, int startTime) = 0;
    virtual Routine StoppingAllReels() = 0;
    virtual Routine TerminatingAllReels() = 0;

    void StopReelRoutines();
    bool IsShorterThan(int reel, const std::vector<int>& times) const { return std::size_t(reel) >= times.size(); }
    // Seconds at the present speed; 0 where the list has no entry.
    float TimeOf(const std::vector<int>& milliseconds, int reel) const;
    int ReelCount() const { return int(reels.size()); }

    ReelControllerState controllerState = IDLE;
    std::vector<Ref<Reel>> reels;
    std::vector<Reel::ResultSymbols> reelSymbolSets;                    // a reel: what it lands on
    std::vector<int> reelStartTimes, reelStopTimes, reelForceStopTimes; // of this spin, in milliseconds
    std::vector<int> reelSymbolHeights;
    bool resultPacketReceived = false;
    int reelsStopped = 0;
    std::string spinMode = "main";
    TurboSpeed turboSpeed;
    bool isAutoSpinning = false;
    bool individualReels = false;
    Ref<ReelControllerManager> reelControllerManager;
    std::vector<RoutineHandle> reelRoutines; // that a stop ends
    Owner work;

private:
    Routine Finish(Routine steps, std::function<void()> whenStopped);
    void SetPreSpinChanges(const OrderedMap<std::string, OrderedMap<std::string, std::string>>& changes);
    std::string_view StripOf(const std::vector<std::string>& strips, int reel) const;
    int ColumnOf(int cell) const;

    std::vector<int> reelStartTimesDefault, reelStartTimesAS, reelStopTimesAS, reelForceStopTimesDefault;
    SDF::IndividualReelsOptions individualReelsOptions;
    int reelStripSet = 0;
};

}
