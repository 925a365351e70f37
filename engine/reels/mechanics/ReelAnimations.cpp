/*
 * Loads the templates of one kind for the modes of a machine, looks them up by name in the mode on
 * show, and plays copies of them stretched over an area. The look-ups find a mode's prefabs once
 * Load has got to it; before that they answer with an empty map, none or 0. Play and FitInto are
 * static and work on a copy, which the caller makes from what Find returns.
 */
#include "engine/reels/mechanics/ReelAnimations.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

namespace {

Skeleton* SkeletonOf(const SceneObject& animation) { // none without data
    auto* skeleton = animation.GetInChildren<Skeleton>(true);
    return skeleton && skeleton->Data() ? skeleton : nullptr;
}

std::string FirstAnimationOf(const Skeleton& skeleton) {
    auto& animations = skeleton.Data()->animations;
    return animations.empty() ? "" : animations.front().clip->name;
}

}

Routine ReelAnimations::Load(Machine machine, std::string kind) {
    auto definition = machine.sdf->root;
    auto& assets = AddressablesManager::Instance();
    modeToPrefabs.clear();
    for (auto& [mode, gameMode] : definition->game_modes) {
        // Such a mode gets no entry, and All answers with the empty map while it is on show.
        if (!definition->Definition<SDF::SlotGameDefinition>(mode)) continue;
        for (auto& prefab : co_await assets.FindAddressables<Template>(
                 {machine.assetPath, AddressablesManager::NormalizeModeName(mode), kind},
                 {machine.assetPath, "main", kind}))
            modeToPrefabs[mode][prefab->Root().Name()] = prefab;
    }
}

const ReelAnimations::Prefabs& ReelAnimations::All() const {
    static const Prefabs none;
    auto found = modeToPrefabs.find(ShownMode());
    return found == modeToPrefabs.end() ? none : found->second;
}

const Asset<Template>* ReelAnimations::Find(const std::string& name) const {
    auto found = All().find(name);
    return found == All().end() ? nullptr : &found->second;
}

float ReelAnimations::DurationOf(const std::string& name, const std::string& clip) const {
    auto* prefab = Find(name);
    auto* skeleton = prefab ? SkeletonOf((*prefab)->Root()) : nullptr;
    if (!skeleton) return 0;
    // A named clip counts only if its length is above 0; otherwise the first animation's is taken.
    float named = clip.empty() ? 0 : skeleton->Data()->Duration(clip);
    return named > 0 ? named : skeleton->Data()->Duration(FirstAnimationOf(*skeleton));
}

void ReelAnimations::Play(SceneObject& animation, const Box& area, const std::string& clip, bool loop) {
    animation.SetActive(true);
    FitInto(animation, area);
    auto* skeleton = SkeletonOf(animation);
    if (!skeleton) return;
    skeleton->Play(0, clip.empty() ? FirstAnimationOf(*skeleton) : clip, loop);
    skeleton->SetEnabled(true);
}

void ReelAnimations::FitInto(SceneObject& animation, const Box& area) {
    animation.SetPosition(area.Center());
    auto* skeleton = SkeletonOf(animation);
    if (!skeleton) return;
    auto& data = *skeleton->Data();
    Vec3 parent = animation.Parent()->LossyScale();
    Vec2 size{data.width * data.scale * parent.x, data.height * data.scale * parent.y};
    // Width and height are scaled apart. A skeleton 200 wide at scale 0.01 under a parent of scale
    // 2 measures 4, so an area 6 wide gives 1.5. The animation's own scale is left out of the
    // size, so fitting again does not add up. A size of 0 keeps the old scale, as it cannot be
    // divided by.
    if (size.x > 0 && size.y > 0) animation.SetLocalScale({area.Width() / size.x, area.Height() / size.y, 1});
}

}
