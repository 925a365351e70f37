#include "app/core/start/Bindings.h"

#include "app/features/crm/ICrmManager.h"
#include "app/features/crm/IPopupEventsManager.h"

namespace App {

namespace {

struct IdlePopupEventsManager final : IPopupEventsManager {
    void CrmPopupRequested(const OV_CRMPopupModel&) override {}
    void PopupOpened(Popup&) override {}
    void ButtonClick(Popup&, std::string_view) override {}
    void PopupClosed(Popup&) override {}
};

// It shows no popup, so no answer is worth waiting for.
struct IdleCrmManager final : ICrmManager, IInitializable, Owner {
    void Initialize() override {
        IsWaitingForResponse.Subscribe(*this, [this] { IsWaitingForResponse.Set(false); });
    }
    bool IsPendingPopup() const override { return false; }
    bool IsWaitingForAssets() const override { return false; }
    bool IsCrmPopupCorrectScene(std::string_view) const override { return false; }
    void EnqueuePopup(std::shared_ptr<OV_CRMPopupModel>) override {}
    void ClearPopupsQueue() override {}
    void ShowCRMDimmer() override {}
    void HideCRMDimmer() override {}
};

}

void BindPopupEventsManager(Container& services) {
    services.Bind<IdlePopupEventsManager>().As<IPopupEventsManager>();
}

void BindCrmManager(Container& services) {
    services.Bind<IdleCrmManager>().As<ICrmManager, IInitializable>();
}

void BindParseGetPopupsCommand(Container&) {}

}
