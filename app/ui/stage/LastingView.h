// A service's own view: it survives scenes, is injected from the service's container, and ends with the service.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"
#include "runtime/templates/Template.h"

namespace App {

// Empty until it is made.
template <class T>
class LastingView : public Ref<T>, OwnedLink {
public:
    T& Create(Owner& service, const Template& original) {
        SceneObject& object = Instantiate(original, {.container = _diContainer.Get()});
        Scene::KeepAlive(object);
        Ref<T>::operator=(object.Get<T>());
        AttachTo(service);
        return **this;
    }
    // From a template that ships with the game.
    T& Create(Owner& service, std::string_view key) {
        const Asset<Template> original = Assets::LoadNow<Template>(key);
        if (!original) throw AsyncError(AsyncError::Kind::Missing, "there is no template " + std::string(key));
        return Create(service, *original);
    }

private:
    void OnOwnerEnded() noexcept override {
        if (T* view = this->Get()) view->Object().DestroyNow();
    }

    Injected<Container> _diContainer;
};

}
