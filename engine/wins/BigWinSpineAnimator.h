// Plays the animation that a result names for a big win. The machine's own templates have them.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/definition/Presentation.h"
#include "engine/reels/TurboSpeed.h"
#include "runtime/core/Component.h"

#include <map>

namespace Runtime {
class Skeleton;
}

namespace KVR::SlotEngine::Client {

class BigWinSpineAnimator : public Component {
public:
    Routine Initialize(Machine machine);

    // The callback comes once: at the end, when it is stopped, or at once when there is nothing to play.
    void BigWinAnimation(const std::string& mode, const SDF::BigWinAnimation& animation,
                         std::function<void()> callback);
    void StopBigWinAnimation();

    static float GetAnimationDuration(const SceneObject& animated); // seconds of its first animation; 0 without one
    static void ResetAnimation(SceneObject& animated);              // hidden, ready to play that again

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    void OnSetTurboSpeed(float speed);
    void SetSpeed(Skeleton& skeleton) const;
    SceneObject* FindObject(const std::string& name);
    Routine Show(Ref<SceneObject> object, SDF::BigWinAnimation animation, float delay);

    std::map<std::string, Asset<Template>> animationsPrefabsDict;
    std::map<std::string, Ref<SceneObject>> animationsDict;   // made so far
    std::map<std::string, float> modeToBigWinAnimationDelays; // seconds
    TurboSpeed turboSpeed;

    Ref<SceneObject> _shown;
    std::function<void()> _callback; // of the current one
    RoutineHandle _show;
};

}
