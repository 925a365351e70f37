/*
 * Lists the exposed references in an object tree that point at nothing, except those registered as
 * optional. AddOptionalReferences fills a shared set of class and field names, which
 * UnsetReferences consults as it walks the tree, so registration has to come first.
 */
#include "runtime/templates/UnsetReferences.h"

#include "runtime/templates/FieldTypes.h"
#include "runtime/templates/Fields.h"

#include <set>

namespace Runtime {

namespace {

// Made at the first call, so it is ready even for calls during static initialization.
std::set<std::pair<const ClassInfo*, std::string_view>>& Optionals() {
    static std::set<std::pair<const ClassInfo*, std::string_view>> fields;
    return fields;
}

// Climbs the base classes, so a field marked optional on a base is optional in derived classes
// too.
bool IsOptional(const ClassInfo* type, std::string_view field) {
    return type && (Optionals().contains({type, field}) || IsOptional(type->Base(), field));
}

// Fields that are neither object nor component references never count as unset.
bool IsUnset(Component& component, const FieldInfo& field) {
    if (auto* object = field.As<Ref<SceneObject>>(component)) return !*object;
    return field.component && !field.component(field.In(component));
}

void CheckTree(const SceneObject& object, const std::string& path, std::vector<std::string>& unset) {
    for (Component* component : object.Components())
        for (const FieldInfo* field : component->Class().Fields())
            if (IsUnset(*component, *field) && !IsOptional(&component->Class(), field->name))
                unset.push_back(fmt::format("#{} {}: {} is not set", path, component->Class().Name(), field->name));
    for (const SceneObject* child : object.Children())
        CheckTree(*child, path.empty() ? child->Name() : path + "/" + child->Name(), unset);
}

}

// The set keeps views into `fields`, so that text must live as long as the program uses the set.
bool AddOptionalReferences(const ClassInfo& type, std::string_view fields) {
    constexpr std::string_view Between = ", ";
    for (auto begin = fields.find_first_not_of(Between); begin != fields.npos;) {
        // For "a, b" the first round takes "a". In the second `end` is npos, so substr takes the
        // rest, "b", and the next search ends the loop.
        const auto end = fields.find_first_of(Between, begin);
        Optionals().emplace(&type, fields.substr(begin, end - begin));
        begin = fields.find_first_not_of(Between, end);
    }
    return true;
}

std::vector<std::string> UnsetReferences(const SceneObject& root) {
    std::vector<std::string> unset;
    CheckTree(root, {}, unset);
    return unset;
}

}
