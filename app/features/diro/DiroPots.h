// The pots of a board: each breaks when it is picked and shows what it held, and one at a time asks for a tap.
#pragma once

#include "app/features/diro/DiroManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

void FlashDiroEffect(const SceneObject& effect, SceneObject& parent, Vec3 position); // it goes by itself

// One pot of the board. It does not know its content beforehand but finds it in the manager's
// model by PotPosition.
class DiroPotController : public Component {
public:
    void OnClicked();
    void ActivateGlow(bool on);
    const DiroPotModel* FindIn(const std::vector<DiroPotModel>& pots) const; // none when it is not among them

private:
    void Awake() override;
    void Start() override;

    // Breaking switches the picture off, so the picture itself records whether the pot has been
    // opened. isCollected cannot serve here, as it is already true while the answer is awaited.
    bool IsWhole() const { return PotSR->Object().IsActive(); }
    void Restore();
    void Break(const DiroPotModel& content);
    Routine RevealMultiplier(int64_t multiplier);
    Routine RevealStrike();
    Routine RevealCoins(DiroPotModel content);
    void RevealAsMissed(const DiroPotModel& content);
    void PutBehindTexts(const SceneObject& effect);

    Injected<DiroManager> _diroManager;
    Injected<IAudioManager> _audioManager;

    // Compared with Pos from the server, so it must be unique on a board: two pots sharing it
    // would break together.
    int32_t PotPosition = 0;
    DiroPotDesignType DesignType = DiroPotDesignType::brown;
    Ref<SceneObject> BrownBreakingAnimationPrefab, GreenBreakingAnimationPrefab, PurpleBreakingAnimationPrefab;
    Ref<SceneObject> MultiplierCoinRevealPrefab, StrikeCoinRevealPrefab, LightningPrefab;
    // Each list needs an entry for every DiroPotDesignType, as a missing one makes at throw.
    std::vector<Asset<Sprite>> PotsDesigns, PotsGlowDesigns, PotsGrayScale; // by design
    Ref<Image> PotSR, PotGlow, StaticRa, StaticSeth;
    Ref<Animator> PotGlowAnimation;
    Ref<Text> CoinsText, MultiplierText, RaMultiplierText, MissedCoins;
    Asset<SoundClip> BreakingSoundFull, WinSmall, WinMultiplied, MultiplierSound, MultiplierFlyingSound, StrikeSound,
        LightningSound;
    bool isCollected = false;
};

class DiroPotGlowController : public Component {
public:
    void ResetAllPotsGlow();
    void DisableGlow();

private:
    void Awake() override;
    void Update() override;

    float _idleTimeThreshold = 5, _idleGlowDuration = 5; // seconds
    // Gathered once in Awake, so a pot added to the board later would not take part.
    std::vector<Ref<DiroPotController>> _potsControllers;
    Ref<DiroPotController> _currentGlowingPot;
    // Seconds since the last reset, up to the threshold, and seconds that the present pot has had
    // its turn.
    float _idleTimer = 0, _glowDurationTimer = 0;
};

}
