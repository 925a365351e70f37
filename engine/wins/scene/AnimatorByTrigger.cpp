/*
 * Turns the signals of a game into triggers and plays the animations set up for them, in
 * sequences. ProcessTrigger lets a trigger end the current animation, gathers the matching
 * entries, builds a chain of sequences from them and merges it into the queue, which the routine
 * PlaySequences works off. The subclasses carry out an entry on a skeleton or an animator.
 * Sequences hold pointers into _animations, so that list must not change while they exist.
 */
#include "engine/wins/scene/AnimatorByTrigger.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

using AnimationData = AnimatorByTrigger::AnimationData;
JSON_FIELDS(AnimationData, JSON_KEYS(AnimationData, PlayType, Trigger, StopTrigger, Animation, StopAnimation, Delay,
                                     Duration, Loop, CanBeInterrupted, IgnorePlayType, IsMainInSequence))
EXPOSE(AnimatorByTrigger, Component, _gameId, _playType, _animations)
EXPOSE(SpineAnimatorByTrigger, AnimatorByTrigger, _animation)
OPTIONAL_REFERENCES(SpineAnimatorByTrigger, _animation)
EXPOSE(StateAnimatorByTrigger, AnimatorByTrigger, _animator)
OPTIONAL_REFERENCES(StateAnimatorByTrigger, _animator)

namespace {

constexpr float MediumWinBets = 2, BigWinBets = 3;
constexpr float MostPlays = 1000; // of a main entry before an additional one

PlayType PlayTypeOf(std::string_view gameType) {
    using enum PlayType;
    constexpr std::pair<std::string_view, PlayType> Known[]{
        {"freespins", FreeSpins},  {"freespin_mode1", FreeSpins}, {"pickem", Pickem},
        {"pickem_mode1", Pickem},  {"pickem_mode2", Pickem},      {"pickem_mode3", Pickem},
        {"pickem_common", Pickem}, {"wheel", PlayType::Wheel},    {"respins", Respins}};
    for (auto& [name, playType] : Known)
        if (name == gameType) return playType;
    return Regular;
}

bool BelongsTo(const AnimationData& entry, PlayType playType) {
    return entry.IgnorePlayType || entry.PlayType == playType;
}

void Tell(const Component& animator, std::string_view what, std::string_view animation = {}) {
    if (Log::Writes(Log::Level::Info))
        Log::Info("Triggered animation on {}: {}{}", animator.Object().Name(), what, animation);
}

}

void AnimatorByTrigger::OnEnable() {
    auto& game = SignalManager::Get().GetSignalHub(_gameId);
    game.AddListener<Project::Slot::SpinAllReelsSignal>(_whileEnabled,
                                                        [this] { ProcessTrigger(Trigger::Spin, _playType); });
    game.AddListener<Project::Slot::AllReelsStoppedSignal>(_whileEnabled,
                                                           [this] { ProcessTrigger(Trigger::Idle, _playType); });
    auto& global = SignalHub::Global();
    // The play type is that of the game about to start, not _playType, so a regular animator can
    // already answer to coming free spins.
    global.AddListener<Project::API::OnGameWillStart>(
        _whileEnabled, [this](int, const std::string& type) { ProcessTrigger(Trigger::WillEnter, PlayTypeOf(type)); });
    global.AddListener<Project::API::AllGamesCompleteSignal>(
        _whileEnabled, [this](const SpinResultPtr& result) { OnAllGamesComplete(result); });
    Tell(*this, "Enabled");
    if (_playType == PlayType::FreeSpins) ProcessTrigger(Trigger::InFreeSpins, _playType);
    ProcessTrigger(Trigger::Idle, _playType);
}

void AnimatorByTrigger::OnDisable() {
    _whileEnabled.EndOwned();
    // Sequences left in the queue would be played after the next OnEnable, whose Idle trigger
    // starts the routine again.
    _processedAnimationQueue.clear();
    DropCurrent();
}

void AnimatorByTrigger::OnAllGamesComplete(const SpinResultPtr& result) {
    if (result->total_coins_won == 0) return;
    // A win of 250 on a bet of 100 is 2.5 bets, a medium win; from 300 on it is big. Without a
    // bet, or with a bet of 0, any win counts as big.
    float bets = result->total_bet > 0 ? float(result->total_coins_won) / float(*result->total_bet) : BigWinBets;
    if (bets >= MediumWinBets) ProcessTrigger(bets >= BigWinBets ? Trigger::BigWin : Trigger::MediumWin, _playType);
}

void AnimatorByTrigger::ProcessTrigger(Trigger trigger, PlayType playType) {
    Tell(*this, fmt::format("Trigger ---- {}  ----  {}", EnumName(trigger), EnumName(playType)));
    if (_currentActualAnimation && _currentActualAnimation->StopTrigger == trigger) {
        StopAnimation(*_currentActualAnimation);
        DropCurrent();
    }
    if (auto group = Matching(trigger, playType); !group.empty()) {
        std::string names;
        for (auto* entry : group)
            names += (names.empty() ? "" : ", ") + entry->Animation;
        Tell(*this, "starting processing for " + names);
        Merge(BuildSequences(group, playType));
    }
    // Needed even when nothing matched, because ending the current animation stops the routine
    // while other sequences may still be queued.
    if (!_playingCoroutine.IsRunning()) _playingCoroutine = StartRoutine(PlaySequences());
}

// --- sequences

AnimatorByTrigger::Entries AnimatorByTrigger::Matching(Trigger trigger, PlayType playType) const {
    Entries group;
    for (auto& entry : _animations)
        if (entry.Trigger == trigger && BelongsTo(entry, playType)) group.push_back(&entry);
    return group;
}

// That of the group, and those that follow it. A chain ends where it would come round again.
std::vector<AnimatorByTrigger::ProcessedAnimationData> AnimatorByTrigger::BuildSequences(Entries group,
                                                                                         PlayType playType) {
    std::vector<ProcessedAnimationData> sequences;
    for (;;) {
        auto& main = *sequences.emplace_back(BuildSequence(group)).MainAnimation;
        if (main.Loop || main.StopAnimation.empty()) break;
        auto next = std::find_if(_animations.begin(), _animations.end(), [&](auto& entry) {
            return BelongsTo(entry, playType) && entry.Animation == main.StopAnimation;
        });
        // Triggers are compared, not names, so a trigger occurs once in a chain and the loop must
        // end. The lambda reads next only when it is called, which is after the test against
        // end().
        auto isNext = [&](auto& sequence) { return sequence.MainAnimation->Trigger == next->Trigger; };
        if (next == _animations.end() || std::any_of(sequences.begin(), sequences.end(), isNext)) break;
        // The whole group of that trigger follows, not just the entry that was named. It holds at
        // least that entry, so BuildSequence does not get an empty group.
        group = Matching(next->Trigger, playType);
    }
    return sequences;
}

AnimatorByTrigger::ProcessedAnimationData AnimatorByTrigger::BuildSequence(const Entries& group) {
    auto marked = std::find_if(group.begin(), group.end(), [](auto* entry) { return entry->IsMainInSequence; });
    auto* main = marked == group.end() ? group.front() : *marked;
    if (group.size() == 1) return {main, group};
    Entries entries;
    float duration = GetDuration(*main);
    for (auto* additional : group) {
        if (additional == main) continue;
        // The Delay of an additional entry becomes a number of plays of the main one before it.
        // With a main of 2 seconds a Delay of 5 gives ceil(2.5 - 0.5) = 2 plays, and a Delay of 6
        // gives 3. The clamp keeps a negative number out of the conversion to size_t and limits
        // what a very short main would add.
        float plays = duration > 0 ? std::ceil(additional->Delay / duration - 0.5f) : 0; // a half rounds down
        entries.insert(entries.end(), std::size_t(std::clamp(plays, 0.0f, MostPlays)), main);
        entries.push_back(additional);
    }
    return {main, entries};
}

void AnimatorByTrigger::Merge(std::vector<ProcessedAnimationData> sequences) {
    // If the current main entry has the same animation, it simply plays on and only what follows
    // is added. One that can be interrupted gives way at once, together with the whole queue.
    // Otherwise it plays to its end, and just the waiting sequences that can be interrupted are
    // removed.
    auto* current = _currentProcessedAnimation ? _currentProcessedAnimation->MainAnimation : nullptr;
    if (current && current->Animation == sequences.front().MainAnimation->Animation) {
        sequences.erase(sequences.begin());
    } else if (current && current->CanBeInterrupted) {
        _processedAnimationQueue.clear();
        DropCurrent();
    } else {
        std::erase_if(_processedAnimationQueue, [](auto& queued) { return queued.MainAnimation->CanBeInterrupted; });
    }
    _processedAnimationQueue.insert(_processedAnimationQueue.end(), sequences.begin(), sequences.end());
}

void AnimatorByTrigger::DropCurrent() {
    // Stopped first, because the routine goes over the entries of the sequence that is reset next.
    _playingCoroutine.Stop();
    _currentProcessedAnimation.reset();
    _currentActualAnimation = nullptr;
}

Routine AnimatorByTrigger::PlaySequences() {
    auto& current = _currentProcessedAnimation;
    // A looping sequence is repeated while the queue is empty. A new one is taken up only between
    // two passes, unless the current one is dropped and the routine starts again.
    while (!_processedAnimationQueue.empty() || (current && current->MainAnimation->Loop)) {
        bool isNew = !_processedAnimationQueue.empty();
        if (isNew) {
            current = std::move(_processedAnimationQueue.front());
            _processedAnimationQueue.pop_front();
        }
        for (auto* entry : current->entries) {
            _currentActualAnimation = entry;
            if (isNew) Tell(*this, "Set actual animation - " + entry->Animation);
            // Only the main entry waits for its Delay here; BuildSequence has already turned that
            // of the others into plays.
            if (entry == current->MainAnimation && entry->Delay > 0) co_await Seconds(entry->Delay);
            ProcessAnimation(*entry);
            co_await Seconds(GetDuration(*entry));
        }
    }
    // Cleared so that Merge does not take a finished sequence for the current one.
    current.reset();
    _currentActualAnimation = nullptr;
}

// --- with a skeleton

void SpineAnimatorByTrigger::Awake() {
    if (!_animation) _animation = Get<Skeleton>();
}

void SpineAnimatorByTrigger::ProcessAnimation(const AnimationData& entry) {
    if (!_animation) return;
    // PlaySequences comes here again on every pass of a loop, so a loop that already plays is left
    // running. An entry that does not loop is started afresh each time.
    auto* playing = _animation->Current(0);
    if (playing && playing->IsLooping() && entry.Loop && playing->Name() == entry.Animation) return; // without a seam
    Tell(*this, "Playing spine animation ", entry.Animation);
    _animation->Play(0, entry.Animation, entry.Loop);
}

float SpineAnimatorByTrigger::GetDuration(const AnimationData& entry) {
    return _animation && _animation->Data() ? _animation->Data()->Duration(entry.Animation) : 0;
}

// --- with an animator

void StateAnimatorByTrigger::Awake() {
    if (!_animator) _animator = Get<Animator>();
}

void StateAnimatorByTrigger::ProcessAnimation(const AnimationData& entry) {
    if (_animator) _animator->SetTrigger(entry.Animation);
}

void StateAnimatorByTrigger::StopAnimation(const AnimationData& entry) {
    if (!_animator) return;
    // The name is sent as a trigger of the animator, while BuildSequences uses the same field to
    // find the entry that follows. With no name, Rebind resets the animator instead.
    if (entry.StopAnimation.empty())
        _animator->Rebind();
    else
        _animator->SetTrigger(entry.StopAnimation);
}

}
