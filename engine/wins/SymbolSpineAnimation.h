// Plays the animations of symbols that are skeletons: those of winning symbols in steps of a fixed length, single ones
// such as a landing, and loops that run in step on a whole reel. Symbols without such an animation are passed over.
//
// A playing symbol lies above the others and outside its reel's mask.
#pragma once

#include "engine/core/signals/Types.h"
#include "engine/reels/TurboSpeed.h"
#include "engine/reels/symbols/SortingOrderManager.h"
#include "engine/wins/ModeOptions.h"
#include "runtime/core/Component.h"
#include "runtime/draw/Drawable.h"

namespace Runtime {
class Skeleton;
class SkeletonEntry;
}

namespace KVR::SlotEngine::Client {

class SymbolSpineAnimation : public Component {
public:
    using Symbols = std::vector<Ref<SceneObject>>;
    using TrackNames = std::vector<std::string>; // the first that a symbol has is played

    void Initialize(const SlotDefinitionFile& sdf);

    // --- winning symbols. The steps take their time also where no symbol of the set has an animation.
    float GetAnimationCycleDuration(); // seconds of a step
    bool IsActive() const { return !animatingSymbols.empty(); }
    void StartGroupSpineAnimation(SymbolGrid symbolSets, SymbolAnimationDisplayStyle displayType, TrackNames names,
                                  std::function<void()> whenFinished);
    void StopSpineAnimation(); // all animations, without their callbacks

    // --- one round. The spin may wait for it.
    void PlayOneShot(Symbols symbols, const TrackNames& names, bool waitForCompletion, bool disableMask);
    // The symbol's first animation. The callback comes at its end, and never for a symbol that has none.
    void StartSpineAnimation(SceneObject& symbol, std::function<void()> whenFinished);

    // --- loops of a reel: whatever joins is in step with the others
    void StartSyncingAnimations(int reelIndex);
    void AddSyncAnimation(int reelIndex, SceneObject& symbol, const TrackNames& names, bool loop, bool disableMask);
    void RemoveSyncAnimation(int reelIndex, SceneObject& symbol);
    void SetSyncAnimationSpeed(int reelIndex, float speed);
    void StopSyncingAnimations(int reelIndex); // once every symbol was removed

    float GetAnimationDuration(const Skeleton* skeleton) const; // of its first animation, at the speed of the game
    void ResetAnimation(SceneObject& symbol);
    void ResetAnimations(const std::set<Ref<SceneObject>>& symbols); // those that are still there
    void Release(SceneObject& symbol); // it goes back to its pool: what it plays ends, and does not reach its next use

protected:
    void Awake() override;
    void Update() override;

private:
    struct SpineAnimationOptions {
        float animationDuration; // milliseconds
    };
    struct SyncAnimationContainer {
        double animationTime = 0; // the clock of the reel, in seconds
        float animationSpeed = 1;
        std::set<Ref<SceneObject>> symbols;
    };
    struct PreviousSymbolState {
        MaskMode maskInteraction;
        SortingOrderManager::SortingOrderId sortingOrderId;
    };

    void LoadOptions();
    void OnSetTurboSpeed(float speed);
    SkeletonEntry* SetAnimationTrack(Skeleton& skeleton, const TrackNames& names, bool loop);
    enum class Afterwards { AsBefore, AtRest };
    SkeletonEntry* Animate(SceneObject& symbol, const TrackNames& names, bool loop, bool disableMask,
                           Afterwards afterwards);
    void ShowSet(const Symbols& set, const TrackNames& names);
    Routine ShowSets(SymbolGrid sets, TrackNames names, float seconds, std::function<void()> whenFinished);
    Routine EndOneShot(Symbols symbols, float seconds, bool holdsSpin);
    Routine EndSpineAnimation(Ref<SceneObject> symbol, float seconds, std::function<void()> whenFinished);
    Routine EndSyncAnimation(int reelIndex, Ref<SceneObject> symbol, float seconds);

    int animationDuration = 2000; // of modes that say nothing
    ModeOptions<SpineAnimationOptions> modeToSpineAnimationOptionsDict;
    TurboSpeed turboSpeed;
    float fAnimationDuration = 2; // seconds

    std::set<Ref<SceneObject>> animatingSymbols;         // of this step and those to come
    std::set<Ref<SceneObject>> previousAnimatingSymbols; // of steps that are over; they go on until the next one
    std::set<Ref<SceneObject>> oneShotAnimatingSymbols;
    std::map<int, SyncAnimationContainer> syncedAnimatingSymbols;
    std::map<Ref<SceneObject>, PreviousSymbolState> symbolToPreviousState;
    int _spinHolds = 0; // one-shots that the spin waits for
    SignalHub* signalHub = nullptr;
};

}
