// Wilds that change the grid before wins are shown: whole reels that expand, bursts around a cell, and groups of cells
// that turn wild one after the other. It lays a result's wilds out on a time line, plays their animations over the
// reels, exchanges the symbols below, and holds the spin until all has played or the player stops it.
//
// Its animations are of the kinds "Expanding", "Exploding" and "RandomWild".
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/api/Engine.h"
#include "engine/core/result/GameResult.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/mechanics/ReelAnimations.h"

#include <set>

namespace KVR::SlotEngine::Client {

class ExpandingReelManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;
    void Update() override;

private:
    enum Kind { Expanding, Exploding, RandomWild, Kinds };

    // Something on the time line. Seconds since its start.
    struct ParallelAnimation {
        float startOffset = 0;
        std::function<void(bool fastForward)> start;
        float notificationOffset = 0;
        std::function<void(bool fastForward)> notify; // the app, ahead of the start
        std::optional<float> endOffset;               // otherwise it lasts as long as its animation
        Ref<SceneObject> spineAnimation;
        std::function<void()> fit = nullptr; // puts the animation in its place
        bool notified = false, started = false;

        bool IsPlaying(float elapsed) const;
        void JumpToEnd() const;
    };

    void OnStartExpandingReels();
    void OnStopExpandingReels();
    void ProgressAnimations(bool fastForward);
    void OnUpdatedDevice();
    void OnCleanUp();

    float AddExpansions(const SDF::SlotGameDefinition& definition, float time); // when the next may start
    float AddExplosions(const SDF::SlotGameDefinition& definition, float time);
    void AddRandomWilds(const SDF::SlotGameDefinition& definition, float time);
    float AddRandomWild(SDF::RandomWild& wild, int group, float time, float revealDelay, float interval);

    void BeginReelExpansion(ParallelAnimation& event, const SDF::Expansion& expansion);
    void ReplaceSymbolsForExpansion(const SDF::Expansion& expansion);
    void BeginExplosionGroup(ParallelAnimation& event, const SDF::Explosion& explosion);
    void ReplaceSymbolsForExplosion(const SDF::Explosion& explosion);
    void BeginRandomWildGroup(ParallelAnimation& event, const SDF::RandomWild& wild, int group, bool fastForward);
    void BeginRandomWildSymbol(const SDF::SymbolReplacement& replacement);
    // False when the cell shows the symbol already.
    bool ReplaceSymbol(int reel, int row, const SDF::SymbolReplacement& replacement); // from 0
    SceneObject& ExchangeSymbol(SceneObject& old, const std::string& symbolId, int reel, int row, bool tag);

    void Show(ParallelAnimation& event, Kind kind, const std::string& name, const std::string& clip,
              SceneObject& parent, std::function<Box()> area);
    const SDF::SlotGameDefinition& Definition() const { return *gridManager->GetFrameData(ShownMode())->gd; }
    Vec2 CellSize() const { return gridManager->GetFrameData(ShownMode())->Cell(); }
    Box CellBox(int reel, int row) const; // empty when there is no such cell
    SceneObject* SymbolAt(int reel, int row) const;

    Ref<GridManager> gridManager;
    Ref<SymbolPoolManager> symbolPoolManager;
    SignalHub* signalHub = nullptr;
    std::array<ReelAnimations, Kinds> _animations;
    std::vector<Ref<Reel>> reels; // those that stopped last
    SymbolGrid symbolObjects;     // and their cells
    GameResultPtr gameResult;
    GameResultPtr _played; // whose wilds are on the time line
    std::vector<ParallelAnimation> parallelAnimations;
    std::optional<double> parallelAnimationsStartTime; // while the time line runs
    SDF::RandomWildsAnimationStyle randomWildsAnimationStyle;
    std::set<std::string> soundSymbolPath; // to be played
};

}
