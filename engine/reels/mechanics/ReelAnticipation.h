// Lets an animation run over each reel that anticipates, until it stops. The machine's definition may name one for each
// reel; the kind of these templates is "Anticipation".
#pragma once

#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/reels/mechanics/ReelAnimations.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class Reel;

class ReelAnticipation : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    void OnStartReelAnticipationAnimation(Reel& reel, const SDF::AnticipationEffect& effect);
    void OnStopReelAnticipationAnimation(Reel& reel);

    ReelAnimations _animations;
    std::map<Ref<Reel>, Ref<SceneObject>> loopingAnimations;
};

}
