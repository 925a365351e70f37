/*
 * Queues the animation events of each spin result and plays the front one when the signal it names
 * arrives. Awake collects the possible triggers, OnSpinResult queues only events that name one of
 * them, and each signal takes at most one event out. Play registers a task with SignalManager, and
 * OnAnimationComplete gives it back, whether the timer, a new start or a stop ends the animation.
 * Initialize has to fill animationsDict before anything can play.
 */
#include "engine/wins/scene/AnimationEventManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(AnimationEventManager, Component)

void AnimationEventManager::Awake() {
    auto& hub = SignalHub::Global();
    // Stands before PlayOn for the same signal, because an event that waits for SpinResultSignal
    // must be queued before the front is looked at.
    hub.AddListener<Project::UI::SpinResultSignal>(*this, &AnimationEventManager::OnSpinResult);
    PlayOn<Project::Bet::BetPlacedSignal>();
    PlayOn<Project::Bet::BetPlacedSignal, Project::API::BetPlacedSignal>();
    PlayOn<Project::UI::SpinAllReelsSignal>();
    PlayOn<Project::UI::SpinResultSignal>();
    PlayOn<Project::UI::DisplayWinsSignal>();
    PlayOn<Project::UI::WinsCompletedSignal>();
    hub.AddListener<Project::UI::StopDisplayingAnimationSignal>(*this, &AnimationEventManager::StopAll);
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &AnimationEventManager::OnLevelExited);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &AnimationEventManager::OnLevelExited);
}

template <class Trigger, class Heard>
void AnimationEventManager::PlayOn() {
    _triggers.push_back(SignalType::Of<Trigger>());
    SignalHub::Global().AddListener<Heard>(*this, [this] { OnProcessAnimation(SignalType::Of<Trigger>()); });
}

Routine AnimationEventManager::Initialize(Machine machine) {
    auto found = co_await AddressablesManager::Instance().FindAddressables<Template>({machine.assetPath, "Animations"});
    for (auto& prefab : found)
        animationsDict[prefab->Root().Name()].prefab = prefab;
}

void AnimationEventManager::OnSpinResult(const std::map<int, SpinResultPtr>& results) {
    for (auto& [gameId, result] : results)
        for (auto& game : result->game_results)
            for (auto& event : game->animations) {
                if (std::count(_triggers.begin(), _triggers.end(), SignalType::Named(event.event_name)))
                    animationEventQueue.push_back(event);
                else // it would keep all later ones waiting
                    Log::Warning("The animation {} waits for {}, which never comes", event.animation, event.event_name);
            }
}

void AnimationEventManager::OnProcessAnimation(SignalType trigger) {
    if (animationEventQueue.empty() || SignalType::Named(animationEventQueue.front().event_name) != trigger) return;
    // Taken out before the lookup, so an animation that the machine lacks does not hold up the
    // ones behind it. It is a copy, since pop_front destroys the element.
    auto event = animationEventQueue.front();
    animationEventQueue.pop_front();
    if (auto found = animationsDict.find(event.animation); found != animationsDict.end())
        Play(found->second, event.loop, trigger);
    else
        Log::Warning("The machine has no animation {}", event.animation);
}

void AnimationEventManager::Play(Animation& animation, bool loop, SignalType trigger) {
    // Gives back the task of an earlier run that has not ended, which the new one would overwrite.
    OnAnimationComplete(animation);
    if (!animation.object) animation.object = &Instantiate(*animation.prefab);
    auto* skeleton = animation.object->GetInChildren<Skeleton>(true);
    // Without anything to play the object is hidden and no task is registered, so the spin does
    // not wait for an end that would not come.
    bool canPlay = skeleton && skeleton->Data() && !skeleton->Data()->animations.empty();
    animation.object->SetActive(canPlay);
    if (!canPlay) return;
    auto* own = skeleton->Current(0);
    std::string name = own ? own->Name() : skeleton->Data()->animations.front().clip->name;
    skeleton->SetToSetupPose();
    skeleton->SetEnabled(true);
    float seconds = skeleton->Play(0, name, loop).Duration();
    skeleton->Advance(0);
    // An animation of 3 seconds at speed 1.5 ends after 2. A speed of 0 is kept out of the
    // division.
    if (skeleton->Speed() > 0) seconds /= skeleton->Speed();
    animation.task = trigger;
    // The timer holds a reference into animationsDict, whose entries stay where they are when
    // others are added.
    animation.end = After(*this, seconds, [&animation] { OnAnimationComplete(animation); });
    SignalManager::Get().RegisterWaitOnTask(trigger);
}

void AnimationEventManager::OnAnimationComplete(Animation& animation) {
    // Emptying the task first makes a second call do nothing, so each registered task is given
    // back once.
    auto task = std::exchange(animation.task, {});
    if (!task) return;
    animation.end.Stop();
    if (animation.object) animation.object->SetActive(false);
    SignalManager::Get().UnRegisterWaitOnTask(*task);
}

void AnimationEventManager::StopAll() {
    for (auto& [name, animation] : animationsDict)
        OnAnimationComplete(animation);
}

void AnimationEventManager::OnLevelExited() {
    StopAll();
    animationEventQueue.clear();
}

void AnimationEventManager::OnDestroy() {
    for (auto& [name, animation] : animationsDict)
        if (animation.object) animation.object->Destroy();
}

}
