// Symbols that turn into others once the reels have stopped, all at once or one after the other. A replaced symbol
// plays its first animation, or fades, and uncovers the new one behind it; a tag fades in over the old symbol. The spin
// waits until all are revealed or the player stops it.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/result/GameResult.h"
#include "engine/reels/GridManager.h"

namespace KVR::SlotEngine::Client {

class SymbolFadeAnimation;
class SymbolSpineAnimation;

class MysterySymbolManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    struct MysterySymbol {
        Ref<SceneObject> backgroundSymbol; // stays in the cell
        Ref<SceneObject> foregroundSymbol; // is animated
        bool isRandomWild = false;
        bool isTagging = false;
        std::size_t row = 0;
    };

    void FillIn(SDF::TransformationOptions& options) const;
    const SDF::TransformationOptions& Style() const; // of the mode on show, complete

    void OnStartReveal();
    MysterySymbol Prepare(SceneObject& old, std::size_t reel, std::size_t row);
    float RevealSeconds() const;
    Routine RevealAtOnce(float seconds);
    Routine RevealInTurn(float seconds);
    float Animate(const MysterySymbol& symbol, float fadeSeconds); // how long it takes
    void OnStopReveal();
    void Complete();
    void Replace(SceneObject& old, SceneObject& symbol);
    void Release();

    // For modes that say nothing.
    bool sequentialReveal = false;
    bool delayedReveal = false;     // a replacing symbol is hidden until its reveal is over
    unsigned revealDuration = 1000; // milliseconds
    bool revealUseSpineDuration = false;
    bool horizontalReveal = false; // in turn row by row, otherwise reel by reel
    std::string revealSoundName;

    Ref<SymbolPoolManager> symbolPoolManager;
    Ref<GridManager> gridManager;
    Ref<SymbolFadeAnimation> symbolFadeAnimation;
    Ref<SymbolSpineAnimation> symbolSpineAnimation;
    SignalHub* signalHub = nullptr;
    std::map<std::string, SDF::TransformationOptions> modeToRevealStyleDict;
    GameResultPtr gameResult;
    std::vector<Ref<Reel>> reels;                 // that have stopped
    std::vector<MysterySymbol> mysterySymbolsSet; // being revealed, in their order
    RoutineHandle _reveal;
    bool _holdsSpin = false;
};

}
