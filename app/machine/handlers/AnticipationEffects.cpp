/*
 * Shows a moving effect around a reel from the engine's anticipation callback until its completion
 * callback. Listen has to come first, as it stores the template and the parent that each effect is
 * made from. The map holds at most one effect per reel, and EndAnticipation is the one place that
 * removes and destroys them.
 */
#include "app/machine/handlers/AnticipationEffects.h"

#include "app/core/motion/MoveOnShape.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Template.h"

namespace App {

namespace {

constexpr float AnticipationSpeed = 3; // rounds a second

}

void AnticipationEffects::Listen(KVR::SlotEngine::Client::SlotEngineAPI& engine, const Asset<Template>& effect,
                                 Component& session) {
    _effect = effect;
    _parent = &session.Object();
    engine.anticipationCallback =
        Bound(session, [this](int reel, const Box& bounds) { StartAnticipation(reel, bounds); });
    engine.anticipationCompleteCallback = Bound(session, [this](int reel) { EndAnticipation(reel); });
}

void AnticipationEffects::CleanUp() {
    // EndAnticipation takes the entry out of the map, which lets this loop end; a range-based loop
    // would lose its iterator.
    while (!anticipationReels.empty())
        EndAnticipation(anticipationReels.begin()->first);
}

void AnticipationEffects::StartAnticipation(int reel, const Box& bounds) {
    // If a reel starts again before its end was reported, the old effect would otherwise run on
    // with no entry left to end it.
    EndAnticipation(reel);
    auto& effect = Instantiate(*_effect, {_parent.Get()});
    anticipationReels[reel] = &effect;
    effect.Get<MoveOnShape>()->MoveOnRectangle(bounds, {.Speed = AnticipationSpeed});
}

void AnticipationEffects::EndAnticipation(int reel) {
    // A reel without an effect yields an empty node, so ending it twice does nothing.
    auto effect = anticipationReels.extract(reel);
    if (!effect) return;
    Log::Info("anticipationCompleteCallback - reelNum: {}", reel);
    if (effect.mapped()) effect.mapped()->Destroy();
}

}
