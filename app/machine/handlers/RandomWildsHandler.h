// Flies something from the symbol that casts random wilds to each cell that turns wild, while the engine reveals them.
// Its look is the machine's template "RandomWildDistribution/<machine>/RandomWildDistributionObject".
#pragma once

#include "app/Runtime.h"
#include "runtime/core/SceneObject.h"
#include "runtime/core/Tween.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace KVR::SlotEngine::Client::SDF {
struct RandomWildsAnimationStyle;
}

namespace App {

class IAudioManager;

// One flight.
class RandomWildDistributionObject : public Component {
public:
    bool IsActive() const { return Object().IsActive(); }
    void SetActive(bool active) { Object().SetActive(active); }
    void Init(std::function<void()> onComplete, Box from, Box to, float seconds, float volume);

private:
    Ref<SpriteRenderer> _symbol; // may be absent; gets the size of a cell
    Ease _animationEase = Ease::InOutSine;
    Asset<SoundClip> _startClip, _completeClip;
    Injected<IAudioManager> _audioManager;
    TweenHandle _flight;
};

class RandomWildsHandler : public Owner {
public:
    using Style = KVR::SlotEngine::Client::SDF::RandomWildsAnimationStyle;

    void Listen(const Property<bool>& isGamePlaying); // flights vanish as a round starts and as it ends
    void OnRandomWildGroup(std::string_view machine, int groupIndex, Box triggeringSymbol,
                           std::vector<Box> affectedSymbols, const Style& style, bool fastForward);
    void CleanUp(); // the machine is left

private:
    void FlyChain(Box from, std::vector<Box> cells, float seconds);
    void Fly(Box from, Box to, float seconds, std::function<void()> then = {}, float volume = 1);
    RandomWildDistributionObject* TakeFreeObject();

    std::string _templateKey;
    std::vector<Ref<RandomWildDistributionObject>> _pool; // an inactive one is free
    Owner _timers;
};

}
