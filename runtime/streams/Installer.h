// Services that live as long as an object of the scene: a copied template's own.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"

namespace Runtime {

// Components on its object and below are injected from its container, which adds to the one that injects the copy. All
// installers of one object fill the same container, in their order. What is bound starts once the views are awake,
// before their Start, and is disposed when the object is destroyed.
class Installer : public Component {
public:
    Container& GetContainer() { return Open(nullptr); }

    // What injects this component: the nearest installer's container that adds to the given one, else the given one,
    // else the current one. None when there is none.
    static Container* ContainerFor(Component& component, Container* given);

protected:
    // Its own injected members are filled by now.
    virtual void InstallBindings(Container& container) = 0;
    void Start() final { GetContainer().Start(); }
    void OnDestroy() final { GetContainer().Dispose(); }

private:
    Container& Open(Container* given);
    std::shared_ptr<Container> _container;
};

}
