/*
 * Keeps a registry of what component classes need from animations and checks an object tree
 * against it. AddAnimationNeeds fills the registry; MissingAnimations walks the tree, parents
 * before children, and gathers a text for each unmet need. A class without an entry counts as
 * needing nothing, so registrations have to run before the check.
 */
#include "runtime/templates/AnimationNeeds.h"

#include "runtime/templates/Fields.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

namespace Runtime {

namespace {

struct Needs {
    std::string_view field;
    std::vector<AnimationNeed> list;
};
// Created on first use, because ANIMATION_NEEDS registers from static initialisers, whose order
// across source files is not fixed.
std::multimap<const ClassInfo*, Needs>& AllNeeds() {
    static std::multimap<const ClassInfo*, Needs> needs;
    return needs;
}

// An unknown field, or one that is no reference to a component, throws. A reference that is null
// or points to something else gives an empty list, which Check reports.
std::vector<AnimationSource*> SourcesOf(const Component& component, std::string_view fieldName) {
    if (fieldName.empty()) return component.Object().GetAll<AnimationSource>();
    const FieldInfo* field = component.Class().Field(fieldName);
    if (!field || !field->component) throw std::logic_error(fmt::format("no reference \"{}\"", fieldName));
    auto* source = dynamic_cast<AnimationSource*>(field->component(field->In(component)));
    return source ? std::vector{source} : std::vector<AnimationSource*>();
}

std::string Describe(const AnimationNeed& need) {
    switch (need.kind) {
    case AnimationNeed::Kind::Trigger:
        return fmt::format("the animations have no trigger \"{}\"", need.name);
    case AnimationNeed::Kind::Parameter:
        return fmt::format("the animations have no parameter \"{}\"", need.name);
    case AnimationNeed::Kind::State:
        return fmt::format("the animations have no state \"{}\"", need.name);
    case AnimationNeed::Kind::Call:
        return fmt::format("no event of the animations calls \"{}\"", need.name);
    }
    return {};
}

void Check(const Component& component, const std::string& path, std::vector<std::string>& missing) {
    auto report = [&](std::string_view problem) {
        missing.push_back(fmt::format("#{} {}: {}", path, component.Class().Name(), problem));
    };
    if (auto* source = dynamic_cast<const AnimationSource*>(&component))
        for (const std::string& problem : source->Problems())
            report(problem);
    // Walks up to the base classes, since a derived class inherits their needs.
    for (const ClassInfo* type = &component.Class(); type; type = type->Base()) {
        auto [first, last] = AllNeeds().equal_range(type);
        for (auto entry = first; entry != last; ++entry) {
            auto& [field, needs] = entry->second;
            auto sources = SourcesOf(component, field);
            if (sources.empty()) {
                report("has no animations to wait for");
                continue;
            }
            // One source that has it is enough; the others may lack it.
            for (const AnimationNeed& need : needs)
                if (std::ranges::none_of(sources, [&](auto* source) { return source->Has(need); }))
                    report(Describe(need));
        }
    }
}

void CheckTree(const SceneObject& object, const std::string& path, std::vector<std::string>& missing) {
    for (const Component* component : object.Components())
        Check(*component, path, missing);
    // The root's own name is left out: its child Panel gets the path "Panel", and Icon below that
    // "Panel/Icon".
    for (const SceneObject* child : object.Children())
        CheckTree(*child, path.empty() ? child->Name() : path + "/" + child->Name(), missing);
}

}

bool AddAnimationNeeds(const ClassInfo& type, std::string_view field, std::vector<AnimationNeed> needs) {
    AllNeeds().emplace(&type, Needs{field, std::move(needs)});
    return true;
}

std::vector<std::string> MissingAnimations(const SceneObject& root) {
    std::vector<std::string> missing;
    CheckTree(root, {}, missing);
    return missing;
}

}
