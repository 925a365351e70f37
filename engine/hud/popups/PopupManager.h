// Keeps the popups of the loaded machine on a stack: only the top one is seen. Whoever shows one hears of its end
// through its settings, also when it cannot be shown.
#pragma once

#include "engine/hud/IPopupManager.h"
#include "engine/hud/popups/Popup.h"
#include "engine/hud/popups/PopupContainer.h"

namespace KVR::SlotEngine::Client::Popups {

class PopupManager : public IPopupManager {
public:
    void Initialize() override;
    void Dispose() override;
    void SetPopupCamera(Camera* camera) override;

    template <class P>
    void ShowPopup(std::shared_ptr<PopupSettings> settings = std::make_shared<PopupSettings>()) {
        ShowPopup(&ClassInfo::Of<P>(), std::move(settings));
    }
    void ShowPopup(PopupType type, std::shared_ptr<PopupSettings> settings);

    PopupContainer* Container() const { return _container.Get(); } // none while it loads

private:
    friend class Popup;
    Routine LoadContainer();
    Routine Load(PopupType type, std::shared_ptr<PopupSettings> settings);
    void Push(Popup& popup, std::shared_ptr<PopupSettings> settings);
    void OnHidden(Popup& popup);

    Ref<PopupContainer> _container;
    RoutineHandle _containerLoading;
    std::vector<std::shared_ptr<Owner>> _eventsHandlers;
    std::vector<Ref<Popup>> _activePopups; // the last one is on top
    Ref<Camera> _popupCamera;
};

}
