// What templates may set and call on components. Filled by EXPOSE, found through ClassInfo.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/data/ValueType.h"

#include <variant>

namespace Runtime {

// `info.Field("title")` finds the member `title`, else `_title`.
struct FieldInfo {
    std::string_view name;
    std::ptrdiff_t offset; // from the Component
    const ValueType* type;
    void (*copy)(void* to, const void* from);
    Component* (*component)(const void* field); // where a Ref to a component points; none for other fields

    void* In(Component& component) const { return reinterpret_cast<char*>(&component) + offset; }
    const void* In(const Component& component) const { return reinterpret_cast<const char*>(&component) + offset; }
    // Sets the field from JSON, as a template does. Throws JsonError.
    void Set(Component& component, JsonView value) const;
    // The field itself if it is a T, otherwise none.
    template <class T>
    T* As(Component& component) const {
        return type == &TypeOf<T> ? static_cast<T*>(In(component)) : nullptr;
    }
};

// The one value that a call from a template, an event or an animation may carry.
using Argument = std::variant<std::monostate, double, std::string, Ref<SceneObject>, Ref<Component>>;

enum class ArgumentKind { None, Number, Bool, Text, Object, Component };

struct MethodInfo {
    using Pointer = void (Component::*)();
    std::string_view name;
    ArgumentKind argument;
    std::span<const EnumEntry> names;              // of an enumeration's values, which are numbers here
    Component* (*componentOn)(const SceneObject&); // the one that fits a component argument
    Pointer pointer;
    void (*call)(Component&, Pointer, const Argument&);

    // A missing or unfitting argument gives the method a default one.
    void Call(Component& component, const Argument& argument = {}) const { call(component, pointer, argument); }
};

}
