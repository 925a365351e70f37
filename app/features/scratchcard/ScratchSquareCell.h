// One of the card's thirteen covers, and what lies under it.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/AnimationPlayer.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/draw/ScratchSurface.h"

namespace App {

class ScratchSquareCellView : public Component {
public:
    void SetSymbol(int number);
    void PlaySymbol() { _symbolAnimation->Play(); }
    void MoveScratchParticles();
    void Reveal(float seconds); // what is left of the cover fades

    Ref<ScratchSurface> EraseProgress;

private:
    std::vector<Asset<Sprite>> _symbols;
    Ref<AnimationPlayer> _symbolAnimation; // on the symbol's picture; none in the cells of prizes and multiplier
    Ref<ParticleSystem> _scratchParticles;
    int _scratchEmissionRate = 1;
};

// Tells the bus how the scratching of its cell goes.
class ScratchSquareCellModel : public Component {
public:
    static constexpr float DeltaPercentToRevealCover = 0.2f;

    bool IsFullyScratched() const;
    void StopFollowing() { _following.EndOwned(); }

private:
    void Start() override;
    void OnProgress(float progress);

    Ref<ScratchSurface> eraseProgress;
    float lastEraseProgress = 0;
    Owner _following;
};

}
