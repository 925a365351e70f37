#include "runtime/streams/Installer.h"

#include "runtime/core/ObjectTree.h"

namespace Runtime {

Component* ConstructComponent(const ClassInfo& type) {
    InjectedMembers members;
    Component* component = members.Gather([&] { return type.Create(); });
    members.LeaveTo(*component);
    return component;
}

void InjectMembers(Component& component, Container* given) {
    InjectedMembers members(component);
    if (members.IsEmpty()) return;
    // Without any container, as when a template is shown alone, the members stay empty.
    if (Container* container = Installer::ContainerFor(component, given)) members.Fill(*container, typeid(component));
}

Container* Installer::ContainerFor(Component& component, Container* given) {
    for (SceneObject* object = &component.Object(); object; object = object->Parent()) {
        auto* installer = object->Get<Installer>();
        if (!installer || installer == &component) continue;
        Container& own = installer->Open(given);
        if (!given || own.IsOrDescendsFrom(*given)) return &own;
    }
    return given ? given : Container::Current();
}

Container& Installer::Open(Container* given) {
    if (!_container) {
        _container = std::make_unique<Container>(ContainerFor(*this, given));
        InjectMembers(*this, given);
        InstallBindings(*_container);
    }
    return *_container;
}

}
