// How fields refer to objects, components, templates and assets: while a template is read, and when it is copied.
#pragma once

#include "runtime/core/SceneObject.h"
#include "runtime/data/ValueType.h"

namespace Runtime {

// What the text in a reference field means inside the template that is being read.
class References {
public:
    virtual ~References() = default;
    // "#Panel/Title" from the template's root, "#" the root itself; other text is the key of another template, and
    // means its root. Fails through the reader when there is none.
    virtual SceneObject& Object(std::string_view text, JsonReader& reader) = 0;
    // Whether the asset is there. When it is not, the fault is reported and the field stays empty.
    virtual bool HasAsset(std::string_view key, std::string_view type, JsonReader& reader) = 0;
    // The component whose field is being read.
    virtual Component& Holder() const = 0;
};

// While a subtree is being copied: the counterpart in the copy, or the same when it lies outside.
SceneObject* CopyOf(SceneObject* original);
Component* CopyOf(Component* original);

template <class T>
void RelinkRef(Ref<T>& ref) {
    T* original = ref.Get();
    if (!original) return;
    if constexpr (std::is_same_v<std::remove_const_t<T>, SceneObject>) {
        ref = CopyOf(const_cast<SceneObject*>(original));
    } else {
        Component* from;
        if constexpr (std::is_base_of_v<Component, T>)
            from = const_cast<std::remove_const_t<T>*>(original);
        else
            from = dynamic_cast<Component*>(original);
        Component* to = from ? CopyOf(from) : nullptr;
        if (!to || to == from) return;
        // Both are of one class, so the part that is a T lies equally far from the start.
        auto distance = reinterpret_cast<const char*>(original) - reinterpret_cast<const char*>(from);
        ref = reinterpret_cast<T*>(reinterpret_cast<char*>(to) + distance);
    }
}

}
