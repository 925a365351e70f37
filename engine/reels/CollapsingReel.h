// A reel that does not scroll: what it shows falls out of its window, and the result drops in from above, the lowest
// symbol first. It holds exactly its visible symbols, the first one a cell below its own place.
#pragma once

#include "engine/reels/Reel.h"

namespace KVR::SlotEngine::Client {

class CollapsingReel : public Reel {
public:
    void Initialize(int id, const SDF::SlotGameDefinition& definition, SymbolPoolManager& pool) override;
    void CleanUp() override;
    HiddenRows Hidden() const override { return {}; }

    // They fall out, or vanish at once where the reel does not collapse before a spin.
    void CollapseDisplayedSymbols(std::function<void()> done);
    void Spin(); // drops in the result; symbols of the strip where that has too few
    void Slam(); // what is staged from now on starts at the slam speed
    void StopSpin();

protected:
    void Update() override;

private:
    struct CollapsingSymbol {
        Ref<SceneObject> symbol;
        float yEndPos = 0;
        float fCurrentSpinSpeed = 0;
    };

    void ReturnAllSymbols();
    void LoadSymbolsOffscreen();
    void StartDrop(bool isClearing, std::function<void()> done);
    void Fall(float seconds);
    bool Move(CollapsingSymbol& falling, float seconds); // true when it has arrived
    void ReleaseNext(float seconds);

    float collapseGravity = 0;      // world units a second, each second
    int collapseSpacingDelay = 150; // milliseconds between two symbols
    bool collapseBeforeSpin = false;

    bool clearingSymbols = false; // they fall out, not in
    std::function<void()> collapsedSymbolsCallback;
    float fCollapseSpacingDelay = 0, fCurCollapseSpacingTime = 0; // seconds
    std::deque<CollapsingSymbol> stagedSymbols;
    std::vector<CollapsingSymbol> collapsingSymbols;
};

}
