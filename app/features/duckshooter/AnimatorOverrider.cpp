// Gives a duck the clips of a storage, and one of its ways to idle. The controller's own clips have the states' names.
#include "app/features/duckshooter/DuckShooterSettings.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"

namespace App {

namespace {

constexpr std::string_view IdleState = "Idle", SelectState = "Select", TintState = "Tint", ImpactState = "Impact",
                           DrownState = "Drown", Attention = "Attention";

}

class AnimatorOverrider : public Component {
    void Start() override { OverrideAnimations(); }

    // The idle clip is drawn once, as the component starts, so ducks that share a storage can idle
    // differently while each keeps its own idle.
    void OverrideAnimations() {
        Override(IdleState, ChooseRandomIdleAnimation());
        Override(SelectState, _animations->select);
        Override(TintState, _animations->tint);
        Override(ImpactState, _animations->impact);
        Override(DrownState, _animations->drown);
        Override(Attention, _animations->attention);
    }
    // An empty clip is skipped and the controller keeps its own for that state, so a storage may
    // fill just some of the states.
    void Override(std::string_view name, Asset<AnimationClip> clip) {
        if (clip) Get<Animator>()->ReplaceClip(name, std::move(clip));
    }
    Asset<AnimationClip> ChooseRandomIdleAnimation() const {
        // The empty check has to come first, since the range would otherwise run from 0 to -1.
        // With three clips the draw is from 0 to 2.
        const auto& clips = _animations->idleClips;
        return clips.empty() ? nullptr : clips[std::size_t(Random::Shared().Whole(0, std::ssize(clips) - 1))];
    }

    Asset<AnimationsStorage> _animations;
};

EXPOSE(AnimatorOverrider, Component, _animations)

}
