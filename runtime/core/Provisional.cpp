// Bodies that other parts of the runtime replace as they come.
#include "runtime/core/ObjectTree.h"

namespace Runtime {

[[gnu::weak]] void CopyFields(const Component&, Component&) {}
[[gnu::weak]] void InjectMembers(Component&, Container*) {}

struct ClassInfo::Members {};
[[gnu::weak]] ClassInfo::ClassInfo(const std::type_info& type, Component* (*create)()) : _type(type), _create(create) {}
[[gnu::weak]] bool ClassInfo::IsA(const ClassInfo& other) const {
    return this == &other || (_base && _base->IsA(other));
}

}
