// Plays the animations over the whole scene that a result asks for, in their order, each at the moment of the spin that
// it names. The spin waits for them. They are the machine's templates labelled "Animations".
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/definition/Presentation.h"
#include "engine/core/signals/Types.h"
#include "runtime/templates/Template.h"

#include <deque>

namespace KVR::SlotEngine::Client {

class AnimationEventManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    struct Animation {
        Asset<Template> prefab;
        Ref<SceneObject> object;        // made when it is first needed
        std::optional<SignalType> task; // while it plays
        TimerHandle end;
    };

    template <class Trigger, class Heard = Trigger>
    void PlayOn();
    void OnSpinResult(const std::map<int, SpinResultPtr>& results);
    void OnProcessAnimation(SignalType trigger);
    void Play(Animation& animation, bool loop, SignalType trigger);
    static void OnAnimationComplete(Animation& animation);
    void StopAll();
    void OnLevelExited();

    std::vector<SignalType> _triggers;
    std::deque<SDF::SlotAnimationEvent> animationEventQueue;
    std::map<std::string, Animation> animationsDict;
};

}
