/*
 * Keeps the registered component classes in one map by name and answers questions about their
 * ancestry and members. Lookups start at the class itself and climb the chain of bases that
 * Register links. The lists of all classes and of all fields are built once on first request and
 * then kept, so registration must be over by then.
 */
#include "runtime/core/ClassInfo.h"

#include "runtime/core/Component.h"
#include "runtime/templates/Fields.h"

#include <cxxabi.h>

#include <algorithm>
#include <map>

namespace Runtime {

struct ClassInfo::Members {
    std::vector<std::unique_ptr<FieldInfo>> fields;
    std::vector<std::unique_ptr<MethodInfo>> methods;
    std::vector<const FieldInfo*> allFields; // made when first asked for, once every class has registered
    bool allFieldsKnown = false;
};

namespace {
// Made on the first call, so that classes can register during static initialisation, whatever the
// order of the source files.
std::map<std::string, const ClassInfo*, std::less<>>& Registry() {
    static std::map<std::string, const ClassInfo*, std::less<>> classes;
    return classes;
}

template <class T>
const T* ByName(const std::vector<std::unique_ptr<T>>& members, std::string_view name) {
    for (auto& member : members)
        if (member->name == name) return member.get();
    return nullptr;
}
}

ClassInfo::ClassInfo(const std::type_info& type, Component* (*create)())
    : _name(NameOf(type)), _type(type), _create(create), _members(std::make_shared<Members>()) {}

std::string ClassInfo::NameOf(const std::type_info& type) {
    int status = 0;
    // The demangler allocates with malloc, hence free. When it fails it gives null, and the
    // mangled name serves instead.
    std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), free);
    std::string name = readable ? readable.get() : type.name();
    auto colons = name.rfind("::");
    // "Runtime::Component" has its last colons at 7, so the name starts at 9: "Component".
    return colons == name.npos ? name : name.substr(colons + 2);
}

const ClassInfo* ClassInfo::Find(std::string_view name) {
    auto found = Registry().find(name);
    return found == Registry().end() ? nullptr : found->second;
}

const std::vector<const ClassInfo*>& ClassInfo::All() {
    static const std::vector<const ClassInfo*> all = [] {
        std::vector<const ClassInfo*> classes;
        for (auto& [name, info] : Registry())
            classes.push_back(info);
        return classes;
    }();
    return all;
}

bool ClassInfo::IsA(const ClassInfo& other) const {
    // Comparing addresses is enough, as Mutable holds a single ClassInfo for each class.
    for (const ClassInfo* info = this; info; info = info->_base)
        if (info == &other) return true;
    return false;
}

void ClassInfo::Register(std::string name, ClassInfo* base) {
    // emplace never replaces: the first class keeps the name, and the second throws before its own
    // name or base changes.
    if (!Registry().emplace(name, this).second)
        throw std::logic_error("two component classes are called " + name + ": name one with EXPOSE_AS");
    _name = std::move(name);
    _base = base;
}

void ClassInfo::AddField(std::unique_ptr<FieldInfo> field) {
    _members->fields.push_back(std::move(field));
}
void ClassInfo::AddMethod(std::unique_ptr<MethodInfo> method) {
    _members->methods.push_back(std::move(method));
}

const FieldInfo* ClassInfo::Field(std::string_view name) const {
    // Asked for "speed", each class offers "speed" and then "_speed" before its base is tried, so
    // a derived class's field hides an inherited one.
    const std::string hidden = "_" + std::string(name);
    for (const ClassInfo* info = this; info; info = info->_base)
        for (std::string_view wanted : {name, std::string_view(hidden)})
            if (auto* field = ByName(info->_members->fields, wanted)) return field;
    return nullptr;
}

const MethodInfo* ClassInfo::Method(std::string_view name) const {
    for (const ClassInfo* info = this; info; info = info->_base)
        if (auto* method = ByName(info->_members->methods, name)) return method;
    return nullptr;
}

const std::vector<const FieldInfo*>& ClassInfo::Fields() const {
    if (!_members->allFieldsKnown) {
        if (_base) _members->allFields = _base->Fields();
        for (auto& field : _members->fields)
            _members->allFields.push_back(field.get());
        // A flag, because an empty list is a valid answer too.
        _members->allFieldsKnown = true;
    }
    return _members->allFields;
}

}
