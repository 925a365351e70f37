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
        if (!installer || (object == &component.Object() && dynamic_cast<Installer*>(&component))) continue;
        Container& own = installer->Open(given);
        if (!given || own.IsOrDescendsFrom(*given)) return &own;
    }
    return given ? given : Container::Current();
}

Container& Installer::Open(Container* given) {
    if (_container) return *_container;
    // Destroyed before anybody has asked for it: the container around it may be gone, and nothing is to start any more.
    if (IsDestroying()) return *(_container = std::make_shared<Container>(nullptr));
    const auto installers = Object().GetAll<Installer>();
    auto container = installers.front()->_container; // there when this one was added later
    if (!container) container = std::make_shared<Container>(ContainerFor(*this, given));
    std::vector<Installer*> joining;
    for (Installer* installer : installers)
        if (!std::exchange(installer->_container, container)) joining.push_back(installer);
    for (Installer* installer : joining) {
        InjectMembers(*installer, given);
        installer->InstallBindings(*container);
    }
    return *_container;
}

}
