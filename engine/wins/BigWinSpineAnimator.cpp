/*
 * Loads the machine's animation templates and shows one big win at a time, for a delay and a
 * length taken from the definition and the result. BigWinAnimation keeps the object and its
 * callback and starts Show, which waits, plays and waits again. Both the natural end and an
 * interruption go through StopBigWinAnimation, which hides the object and then calls back.
 * Initialize has to be through first, or no name is found and the callback comes at once.
 */
#include "engine/wins/BigWinSpineAnimator.h"

#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/UI.h"
#include "engine/wins/FirstAnimation.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

EXPOSE(BigWinSpineAnimator, Component)

void BigWinSpineAnimator::Awake() {
    SignalHub::Global().AddListener<Project::UI::SetTurboSpeedSignal>(*this, &BigWinSpineAnimator::OnSetTurboSpeed);
}

void BigWinSpineAnimator::OnSetTurboSpeed(float speed) {
    turboSpeed.Set(speed);
    // BigWinAnimation sets _shown only to objects in which it found a skeleton, so this can
    // dereference it.
    if (_shown) SetSpeed(*_shown->GetInChildren<Skeleton>(true));
}

void BigWinSpineAnimator::SetSpeed(Skeleton& skeleton) const {
    if (auto* entry = skeleton.Current(0)) entry->SetSpeed(turboSpeed.Of(1));
}

Routine BigWinSpineAnimator::Initialize(Machine machine) {
    auto found = co_await AddressablesManager::Instance().FindAddressables<Template>({machine.assetPath, "Animations"});
    for (auto& animation : found)
        animationsPrefabsDict[animation->Root().Name()] = animation;
    auto& root = *machine.sdf->root;
    for (auto& [mode, definition] : root.game_modes) {
        auto slot = root.Definition<SDF::SlotGameDefinition>(mode);
        // Milliseconds become seconds: 1500 gives 1.5. A mode without options gets no entry, which
        // BigWinAnimation takes as no delay.
        if (slot && slot->win_celebration_options)
            modeToBigWinAnimationDelays[mode] = float(slot->win_celebration_options->bigwin_animation_delay) / 1000;
    }
}

SceneObject* BigWinSpineAnimator::FindObject(const std::string& name) {
    auto& object = animationsDict[name];
    if (object) return object.Get();
    auto prefab = animationsPrefabsDict.find(name);
    if (prefab != animationsPrefabsDict.end()) object = &Instantiate(*prefab->second);
    return object.Get();
}

void BigWinSpineAnimator::BigWinAnimation(const std::string& mode, const SDF::BigWinAnimation& animation,
                                          std::function<void()> callback) {
    StopBigWinAnimation();
    auto* object = FindObject(animation.animation);
    if (!object || !object->GetInChildren<Skeleton>(true)) return callback();
    auto delay = modeToBigWinAnimationDelays.find(mode);
    // Set before the delay, so that a stop during it still hides the object and reaches the
    // callback.
    _shown = object;
    _callback = std::move(callback);
    object->SetActive(false);
    float seconds = delay == modeToBigWinAnimationDelays.end() ? 0 : turboSpeed.Seconds(delay->second);
    _show = StartRoutine(Show(object, animation, seconds));
}

Routine BigWinSpineAnimator::Show(Ref<SceneObject> object, SDF::BigWinAnimation animation, float delay) {
    co_await turboSpeed.Wait(delay);
    if (object) {
        object->SetActive(true);
        auto& skeleton = *object->GetInChildren<Skeleton>(true);
        float seconds = turboSpeed.Seconds(GetAnimationDuration(*object));
        // A duration goes before a number of loops: 4000 gives 4 s whatever the clip's length,
        // while 3 loops of a 2 s clip give 6 s at normal speed. Otherwise it is the time of one
        // pass.
        if (animation.loop && animation.duration)
            seconds = float(*animation.duration) / 1000;
        else if (animation.loop && animation.loops)
            seconds *= float(*animation.loops);
        skeleton.SetMaskMode(MaskMode::None);
        skeleton.SetEnabled(true);
        if (auto* entry = skeleton.Current(0)) entry->SetLoop(animation.loop);
        // ResetAnimation starts a new entry on track 0, which has to be given the speed again.
        SetSpeed(skeleton);
        co_await turboSpeed.Wait(seconds);
    }
    StopBigWinAnimation();
}

void BigWinSpineAnimator::StopBigWinAnimation() {
    std::exchange(_show, {}).Stop();
    if (auto object = std::exchange(_shown, {})) ResetAnimation(*object);
    // Taken out before the call, so a callback that starts the next big win is not called again by
    // the stop in there.
    if (auto callback = std::exchange(_callback, nullptr)) callback();
}

float BigWinSpineAnimator::GetAnimationDuration(const SceneObject& animated) {
    auto* first = FirstAnimation(animated.GetInChildren<Skeleton>(true));
    return first ? first->length : 0;
}

void BigWinSpineAnimator::ResetAnimation(SceneObject& animated) {
    animated.SetActive(false);
    auto* skeleton = animated.GetInChildren<Skeleton>(true);
    auto* first = FirstAnimation(skeleton);
    if (!first) return;
    skeleton->SetMaskMode(MaskMode::Inside);
    skeleton->ClearAll();
    skeleton->SetToSetupPose();
    skeleton->Play(0, first->name, true);
    skeleton->SetEnabled(false);
}

void BigWinSpineAnimator::OnDestroy() {
    for (auto& [name, object] : animationsDict)
        if (object) object->Destroy();
}

}
