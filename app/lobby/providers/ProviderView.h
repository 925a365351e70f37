// A provider's game in the web view. Each kind of provider has a class, whose script passes on what its pages say.
#pragma once

#include "app/core/views/BaseView.h"
#include "app/lobby/providers/ProviderHandlers.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "runtime/web/WebView.h"

namespace App {

class ProviderView : public BaseView {
public:
    void Init(std::string url, std::function<void()> onLoaded); // after each load of the page
    virtual void UpdateBalance(double balance);
    void Reload() { _canvasWebViewPrefab->Reload(); }
    void SetVisible(bool isVisible); // unless it is, nothing of it is heard
    bool IsVisible() const { return _isVisible; }
    SceneObject& WebViewTransform() const { return _canvasWebViewPrefab->Object(); }

    Subject<std::string> Broken; // why the game cannot go on

protected:
    void Awake() override;
    virtual void OnWebViewLoaded() {}
    virtual void OnPageLoaded() {}
    virtual void OnMessage(const std::string& text);
    // The script says `listen((data, event) => ...)` to hear the opened game's messages, and `post("BetClosed")`.
    void AddScript(std::string_view script);

    Ref<WebView> _canvasWebViewPrefab;

private:
    void Load();
    void UpdateSound();

    Injected<ProviderViewVisibilityHandler> _visibilityHandler;
    Injected<ProviderEventsHandler> _eventsHandler;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IUserSettingsDataManager> _userSettingsDataManager;
    std::string _url;
    bool _isVisible = false;
};

}
