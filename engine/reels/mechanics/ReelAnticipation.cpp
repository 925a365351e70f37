/*
 * Runs a looping animation over a reel from the start signal of its anticipation to the stop
 * signal. The copy made at a start is only hidden at the stop and serves the next start, unless
 * another name is asked for. Initialize loads the prefabs; without any for the mode on show, a
 * start just logs a warning.
 */
#include "engine/reels/mechanics/ReelAnticipation.h"

#include "engine/core/api/Engine.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/reels/Reel.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

EXPOSE(ReelAnticipation, Component)

void ReelAnticipation::Awake() {
    auto& game = GameHubOf(*this);
    game.AddListener<Project::Slot::StartReelAnticipationAnimationSignal>(
        *this, &ReelAnticipation::OnStartReelAnticipationAnimation);
    game.AddListener<Project::Slot::StopReelAnticipationAnimationSignal>(
        *this, &ReelAnticipation::OnStopReelAnticipationAnimation);
    // With the map empty, the next start of a reel makes a new copy.
    SignalHub::Global().AddListener<Project::UI::ReelCleanUpSignal>(*this, [this] { loopingAnimations.clear(); });
}

Routine ReelAnticipation::Initialize(Machine machine) {
    return _animations.Load(machine, "Anticipation");
}

void ReelAnticipation::OnStartReelAnticipationAnimation(Reel& reel, const SDF::AnticipationEffect& effect) {
    auto& prefabs = _animations.All();
    if (prefabs.empty()) {
        Log::Warning("ERROR: Anticipation Reel requests animation which is missing in mode '{}'", ShownMode());
        return;
    }
    auto& names = effect.animations;
    std::string name;
    // Reels beyond the list share its first name: of two names, reel 0 takes the first, reel 1 the
    // second and reel 2 the first again.
    if (!names.empty()) name = names[std::size_t(reel.ReelId()) < names.size() ? std::size_t(reel.ReelId()) : 0];
    if (name.empty()) name = prefabs.begin()->first;

    auto& animation = loopingAnimations[&reel];
    // A name without a prefab leaves the reel's earlier copy in use; if there is none, nothing is
    // shown.
    if (auto* prefab = _animations.Find(name); prefab && (!animation || animation->Name() != name)) {
        if (animation) animation->Destroy();
        animation = &Instantiate(**prefab, {reel.Object().Parent()});
    }
    if (animation) ReelAnimations::Play(*animation, reel.Window(), {}, true);
}

void ReelAnticipation::OnStopReelAnticipationAnimation(Reel& reel) {
    if (auto found = loopingAnimations.find(&reel); found != loopingAnimations.end() && found->second)
        found->second->SetActive(false);
}

}
