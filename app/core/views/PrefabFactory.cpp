/*
 * Makes scene objects from templates found by key, either within the call or in a routine that
 * belongs to an owner.
 */
#include "app/core/views/PrefabFactory.h"

#include "runtime/templates/Template.h"

namespace App {

namespace {

Routine CreateLater(std::string key, Ref<SceneObject> parent, std::function<void(SceneObject&)> onReady) {
    // Remembered now, because later an empty reference could mean either that no parent was given
    // or that it has ended; in the second case nothing is made.
    const bool hasParent = parent.Get();
    co_await NextFrame();
    const Asset<Template> original = co_await Assets::Load<Template>(key);
    if (!hasParent || parent) onReady(Instantiate(*original, {parent.Get()}));
}

}

SceneObject& PrefabFactory::Create(std::string_view key, const Placement& placement) {
    const Asset<Template> original = Assets::LoadNow<Template>(key);
    if (!original) throw AsyncError(AsyncError::Kind::Missing, "there is no template " + std::string(key));
    return Instantiate(*original, placement);
}

void PrefabFactory::CreateAsync(Owner& owner, std::string_view key, SceneObject* parent,
                                std::function<void(SceneObject&)> onReady) {
    // The key is copied, since the routine outlives the caller's view of it.
    StartRoutine(owner, CreateLater(std::string(key), parent, std::move(onReady)));
}

}
