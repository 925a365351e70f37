// The app's popups, above its screens. Each is loaded, given to the presenter, who says when it may come, and then
// takes its place among those that are open. The slot engine has popups of its own.
#pragma once

#include "app/ui/popups/AddressablesPopupLoader.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/popups/PopupView.h"
#include "runtime/streams/Container.h"

namespace App {

class PopupManager : public IPopupManager,
                     public IActivePopup,
                     public IPopupVisibilityEvents,
                     public IPopupDimmer,
                     public IPopupsCamera,
                     public ILoadingPopups,
                     public IInitializable,
                     public IDisposable,
                     public Owner {
public:
    void Initialize() override;
    void Dispose() override;

    void ShowPopup(std::string_view popup, std::shared_ptr<PopupSettings> settings = nullptr) override;
    Popup* GetPopup(std::string_view popup = {}) const override { return Find(_popups, popup); }
    bool IsProcessingPopup(std::string_view popup, std::string_view message = {}) const override;
    void HidePopup(std::string_view popup) override;
    void HideAll() override;
    void SetPresenter(PopupPresenter presenter) override { _popupPresenter = std::move(presenter); }

    Popup* ActivePopup() const override { return _activePopup.Get(); }
    void HideActivePopup() override;
    void SetDimmerActive(bool active) override;
    Runtime::Camera* Camera() const override { return _view ? _view->Camera.Get() : nullptr; }
    Runtime::Camera* CameraVfx() const override { return _view ? _view->CameraVfx.Get() : nullptr; }
    bool HasLoadingPopup(std::string_view popup = {}) const override;

private:
    void Create(const Template& original, std::shared_ptr<PopupSettings> settings);
    void Place(Popup& popup, const PopupSettings& settings);
    std::string_view FirstBefore(const Popup& popup) const;
    void OnHidden(Popup& popup);
    void BringUpNext();
    static Popup* Find(const std::vector<Ref<Popup>>& popups, std::string_view name);
    void ShowDimmer(bool shown) { _view->Dimmer->Object().SetActive(shown); }

    std::vector<std::weak_ptr<PopupSettings>> _messages; // of those that are still to come or to be closed
    std::vector<Ref<Popup>> _popups;                     // open ones, the first is in front
    std::vector<Ref<Popup>> _held; // ready, but not seen yet: the presenter or another popup keeps them back
    Ref<Popup> _activePopup;
    bool _isHidingAll = false;
    PopupPresenter _popupPresenter; // none: they come at once
    Ref<PopupView> _view;
    AddressablesPopupLoader _popupLoader;
};

}
