/*
 * Loads popup templates on demand and keeps the shown ones on a stack. Initialize starts the
 * container's load; ShowPopup starts a routine that waits for that load, finds the template and
 * gives the new popup to Push, which hides the former top. OnHidden takes a popup off again and
 * brings back the one below. Dispose empties this shared state, so that the next machine starts
 * with none of it.
 */
#include "engine/hud/popups/PopupManager.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/hud/popups/PopupEventsHandlers.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client::Popups {

namespace {

[[maybe_unused]] const bool isMade = [] {
    IPopupManager::Make = [] { return std::make_unique<PopupManager>(); };
    return true;
}();

std::string ShortName(const ClassInfo& popup) {
    return popup.Name().substr(popup.Name().rfind('.') + 1);
}

}

void PopupManager::Initialize() {
    Dispose(); // one machine may follow another without a pause
    _eventsHandlers = MakePopupEventsHandlers(*this);
    _containerLoading = StartRoutine(Engine::Get().Machine(), LoadContainer());
}

Routine PopupManager::LoadContainer() {
    auto prefab =
        co_await AddressablesManager::Instance().FindAddressable<Template>("SlotPopups/PopupContainer.prefab");
    if (!prefab) co_return;
    _container = Instantiate(*prefab).Get<PopupContainer>();
    if (_popupCamera) _container->SetCamera(_popupCamera.Get());
}

void PopupManager::Dispose() {
    // Stopped first: a load that went on could set _container again after it is cleared below.
    _containerLoading.Stop();
    // The stack is emptied before its popups are destroyed, so an OnHidden that comes meanwhile
    // finds nothing and returns.
    for (auto& popup : std::exchange(_activePopups, {}))
        if (popup) popup->DestroyImmediate();
    if (_container) _container->Object().Destroy();
    _container = nullptr;
    _eventsHandlers.clear();
}

void PopupManager::SetPopupCamera(Camera* camera) {
    _popupCamera = camera;
    if (_container) _container->SetCamera(camera);
}

void PopupManager::ShowPopup(PopupType type, std::shared_ptr<PopupSettings> settings) {
    StartRoutine(Engine::Get().Machine(), Load(type, std::move(settings)));
}

Routine PopupManager::Load(PopupType type, std::shared_ptr<PopupSettings> settings) {
    if (_containerLoading.IsRunning()) co_await _containerLoading.Done();
    // For "Engine.PaytablePopup" the key is "SlotPopups/PaytablePopup.prefab", or the game's name
    // with "/Prefabs/PaytablePopup.prefab" if the model overrides the template.
    bool isOwn = settings->Model && settings->Model->OverrideTemplate;
    auto key = (isOwn ? Engine::Get().GameName + "/Prefabs/" : "SlotPopups/") + ShortName(*type) + ".prefab";
    auto prefab = co_await AddressablesManager::Instance().FindAddressable<Template>(key);
    auto* popup = prefab && _container ? Instantiate(*prefab, {_container->Transform.Get()}).Get<Popup>() : nullptr;
    if (popup) {
        Push(*popup, std::move(settings));
        co_return;
    }
    Log::Error("The popup {} cannot be shown", key);
    OnPopupNotFound.OnNext(settings->MissedAs ? settings->MissedAs : type);
    // No popup exists that could report its end, so it is reported here; whoever waits for OnHide
    // can go on.
    if (settings->OnHide) settings->OnHide();
}

void PopupManager::Push(Popup& popup, std::shared_ptr<PopupSettings> settings) {
    if (!_activePopups.empty()) _activePopups.back()->TempHide();
    _container->Dimmer->SetActive(popup.HasDimmer());
    popup.Init(*this, std::move(settings));
    if (_popupCamera) popup.SetCamera(*_popupCamera);
    // On the stack before Show, so that OnHidden finds it even if it closes at once.
    _activePopups.push_back(&popup);
    popup.Show();
    OnPopupShow.OnNext(&popup);
}

void PopupManager::OnHidden(Popup& popup) {
    if (_activePopups.empty()) return;
    // One that was opened as this one closed is on show already, and keeps its dimmer.
    const bool isFollowed = _activePopups.back().Get() != &popup;
    if (!isFollowed) _container->Dimmer->SetActive(false);
    OnPopupHide.OnNext(&popup);
    std::erase(_activePopups, &popup);
    // With A and B on the stack, closing B shows A; if C came on top of B first, A stays hidden.
    if (!isFollowed && !_activePopups.empty()) _activePopups.back()->Show();
}

}
