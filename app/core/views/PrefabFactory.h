// Views made from templates by key. They are injected from the current scene's container, or from the one that the
// placement names. A template at hand is copied with Instantiate.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/core/Routine.h"

#include <functional>
#include <string_view>

namespace App::PrefabFactory {

// Throws an AsyncError when there is no such template.
SceneObject& Create(std::string_view key, const Placement& placement = {});
// The new object's component of that type, if it has one.
template <class T>
T* Create(std::string_view key, const Placement& placement = {}) {
    return Create(key, placement).Get<T>();
}

// In a later frame, unless the owner or the parent ends before, or there is no such template.
void CreateAsync(Owner& owner, std::string_view key, SceneObject* parent, std::function<void(SceneObject&)> onReady);
template <class T>
void CreateAsync(Owner& owner, std::string_view key, SceneObject* parent, std::function<void(T*)> onReady) {
    CreateAsync(owner, key, parent, [onReady = std::move(onReady)](SceneObject& object) { onReady(object.Get<T>()); });
}

}
