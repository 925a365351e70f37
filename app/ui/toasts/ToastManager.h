// Toasts: shown at once over everything, side by side.
#pragma once

#include "app/ui/stage/LastingView.h"
#include "app/ui/toasts/ToastBase.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Image.h"

namespace App {

class ToastsView : public Component {
public:
    Ref<Runtime::Canvas> Canvas;
    Ref<SceneObject> Container;
    Ref<Image> Dimmer;
};

class IToastManager {
public:
    virtual ~IToastManager() = default;

    // From the template "Toasts/<toast>", which is on the device. Throws when it is not.
    virtual ToastBase& ShowFromResources(std::string_view toast) = 0;
    template <class T>
    T& ShowFromResources() {
        return dynamic_cast<T&>(ShowFromResources(ClassInfo::Of<T>().Name()));
    }

    LastingView<ToastsView> View;
};

class ToastManager : public IToastManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    using IToastManager::ShowFromResources;
    ToastBase& ShowFromResources(std::string_view toast) override;

private:
    void OnHide(const ToastBase& toast);

    Injected<Container> _diContainer;
    std::vector<Ref<ToastBase>> _toasts; // on the screen
};

}
