// Lets a character, a background or a frame follow the play without code of its own: a table says which animations
// answer which moment, and they are played one after the other.
#pragma once

#include "engine/core/signals/Types.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/Skeleton.h"

#include <deque>

namespace KVR::SlotEngine::Client {

NAMED_ENUM(AnimationTrigger, None, Idle, Spin, WillEnter, BigWin, InFreeSpins, MediumWin)
NAMED_ENUM(PlayType, Regular, FreeSpins, Pickem, Wheel, Respins)

class AnimatorByTrigger : public Component {
public:
    using Trigger = AnimationTrigger;
    struct AnimationData {
        Client::PlayType PlayType = Client::PlayType::Regular;
        AnimationTrigger Trigger = AnimationTrigger::None, StopTrigger = AnimationTrigger::None;
        std::string Animation;
        std::string StopAnimation; // the entry that follows it
        float Delay = 0;           // seconds: before a main entry; of the main one's plays before an additional one
        float Duration = 0;
        bool Loop = false; // while nothing else waits
        bool CanBeInterrupted = false;
        bool IgnorePlayType = false;
        bool IsMainInSequence = false; // among entries with one trigger
    };

protected:
    void OnEnable() override;
    void OnDisable() override;

    virtual void ProcessAnimation(const AnimationData& entry) = 0;
    virtual void StopAnimation(const AnimationData& entry) = 0;
    virtual float GetDuration(const AnimationData& entry) = 0;

private:
    using Entries = std::vector<const AnimationData*>;
    struct ProcessedAnimationData { // a sequence
        const AnimationData* MainAnimation;
        Entries entries; // as they are played
    };

    void OnAllGamesComplete(const SpinResultPtr& result);
    void ProcessTrigger(Trigger trigger, PlayType playType);
    Entries Matching(Trigger trigger, PlayType playType) const;
    std::vector<ProcessedAnimationData> BuildSequences(Entries group, PlayType playType);
    ProcessedAnimationData BuildSequence(const Entries& group);
    void Merge(std::vector<ProcessedAnimationData> sequences);
    void DropCurrent();
    Routine PlaySequences();

    int _gameId = 0;
    PlayType _playType = PlayType::Regular;
    std::vector<AnimationData> _animations;

    std::deque<ProcessedAnimationData> _processedAnimationQueue;
    std::optional<ProcessedAnimationData> _currentProcessedAnimation;
    const AnimationData* _currentActualAnimation = nullptr;
    RoutineHandle _playingCoroutine;
    Owner _whileEnabled;
};

// Entries name animations of a skeleton, which knows how long they take.
class SpineAnimatorByTrigger : public AnimatorByTrigger {
protected:
    void Awake() override;
    void ProcessAnimation(const AnimationData& entry) override;
    void StopAnimation(const AnimationData&) override {}
    float GetDuration(const AnimationData& entry) override;

private:
    Ref<Skeleton> _animation; // none: that of its object
};

// Entries name triggers of an animator.
class StateAnimatorByTrigger : public AnimatorByTrigger {
protected:
    void Awake() override;
    void ProcessAnimation(const AnimationData& entry) override;
    void StopAnimation(const AnimationData& entry) override;
    float GetDuration(const AnimationData& entry) override { return entry.Duration; }

private:
    Ref<Animator> _animator; // none: that of its object
};

}
