// A reel whose symbols scroll down. It jumps up a little, speeds up, and lands by falling too far and bouncing back.
//
// At rest the first symbol lies above the window, the visible ones follow, and two more lie below. While it spins, the
// whole object moves down. With each cell that it passes, the lowest symbol goes back to the pool and a new one comes
// in at the top: from the strip, and once the reel is to stop, from the result.
#pragma once

#include "engine/reels/Reel.h"
#include "runtime/core/Tween.h"

namespace KVR::SlotEngine::Client {

class ClassicReel : public Reel {
public:
    void Initialize(int id, const SDF::SlotGameDefinition& definition, SymbolPoolManager& pool) override;
    void SetDisplayReelStrips(DisplayStrip strip, bool isRespins) override;
    void UpdateReelForRespin() override; // one symbol is new, so that respins look different
    void CleanUp() override;
    HiddenRows Hidden() const override { return {.above = 1, .below = 2}; }

    void Spin(); // a reel that is STARTING
    // Runs faster, with a show, until it lands; `resultCount` symbols will then land.
    void Anticipation(const SDF::AnticipationEffect& effect, int resultCount);
    void Slam(int resultCount);   // the player stops it: its speed becomes the slam speed
    void StopSpin();              // lands on the result that it was given
    void TerminateSpin();         // lands on what it shows: there is no result
    void SetResultsAndStopReel(); // for a disabled one: it shows its result, if it was given one, and stops at once
    // Estimates when it lands, and times its landing sounds by that.
    void CalculateReelStopTime();

protected:
    void Update() override;
    void LateUpdate() override;
    void OnSetTurboSpeed(float speed) override;

private:
    void Scroll(float seconds);
    void Stop(float seconds);
    void LandResults(bool all = false);
    void LandResult();
    void BounceDown(int resultsLeft);
    void BounceUp();
    void BounceBack();
    void SlowDown(int resultsLeft);
    void OnReelCompleted();

    float Height() const { return Object().Position().y; }
    void SetHeight(float height);
    // A zero-length or needless move is over at once.
    void MoveTo(float height, float seconds, Ease ease, void (ClassicReel::*then)());
    void PlaceOnTop(SceneObject& symbol);
    void RemoveLowest();
    void SetResultsToLowestSymbol();
    void SyncAnticipation(SceneObject& symbol);
    void FinishAnticipation(); // tells the app once
    float EstimateReelEndTime(int resultCount, float speed) const;

    float durationOfAcceleration = 1;
    float rollupDuration = 0.25f, rollupDistance = 0.8f; // distances in cells
    int decelerationStartingDisplacement = 1;            // results left to land when the reel begins to land itself
    int bounceCycles = 1;
    float bounceDistanceAbove = 0.2f, bounceDistanceBelow = 0.5f;
    float bounceDurationBelow = 0.125f, bounceDurationRollBack = 0.25f, bounceDurationRollForward = 0.15f;
    Ease easeStyleRollUp = Ease::OutSine;
    Ease bounceEaseStyleBelow = Ease::OutQuart;
    Ease bounceEaseStyleRollBack = Ease::InSine;
    Ease bounceEaseStyleRollForward = Ease::OutSine;
    Ease bounceEaseStyleBelowCycle = Ease::OutBounce;
    Ease decelerationEaseStyle = Ease::OutQuart;
    float slowDownPercentage = 0.25f;

    float endReelPos = 0;     // the height at which the next cell is passed
    float bounceStartPos = 0; // the height at which the reel will rest
    int currentCyclesLeft = 1;
    float curAccelerationTime = 0;
    bool anticipated = false;
    bool finishedAnticipation = true;
    bool slamming = false;
    float anticipationStopTime = 1, slamStopTime = 1;
    bool _isRollingUp = false;
    float _lastHeight = 0;
    bool _isSmeared = false;
    TweenHandle _movement;
};

}
