/*
 * Creates the view once in Initialize, which must run before any toast is shown, then puts each
 * toast under the view's Container and lists it until its OnHide.
 */
#include "app/ui/toasts/ToastManager.h"

#include "app/core/start/Services.h"
#include "app/core/views/PrefabFactory.h"

namespace App {

REGISTER_SERVICE(App, ToastManager, IToastManager)
EXPOSE(ToastsView, Component, Canvas, Container, Dimmer)

void ToastManager::Initialize() {
    View.Create(*this, "Views/ToastsView");
}

ToastBase& ToastManager::ShowFromResources(std::string_view name) {
    const Placement place{.parent = View->Container.Get(), .container = _diContainer.Get()};
    ToastBase& toast = *Ref(PrefabFactory::Create<ToastBase>(fmt::format("Toasts/{}", name), place));
    View->Dimmer->SetEnabled(toast.HasDimmer());
    toast.OnHide.Subscribe(toast, [this, &toast] { OnHide(toast); });
    toast.Show();
    _toasts.push_back(&toast);
    return toast;
}

void ToastManager::OnHide(const ToastBase& toast) {
    // References that have become empty go too, since they would keep the list from emptying and
    // the dimmer on.
    std::erase_if(_toasts, [&](auto& shown) { return !shown || shown == &toast; });
    if (_toasts.empty()) View->Dimmer->SetEnabled(false);
}

}
