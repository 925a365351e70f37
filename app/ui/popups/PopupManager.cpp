/*
 * Takes a popup from request to removal. ShowPopup loads the template, Create instantiates it and
 * puts it in _held, and the presenter or Create itself calls Place, which shows it or leaves it in
 * _held behind others. When a popup has hidden, OnHidden takes it off both lists and BringUpNext
 * turns to the new front one, by which it also sets the dimmer. Initialize must have run before,
 * as creating and dimming use _view.
 */
#include "app/ui/popups/PopupManager.h"

#include "app/core/start/Services.h"
#include "app/core/views/PrefabFactory.h"
#include "app/core/waits/Waits.h"
#include "app/ui/popups/Popup.h"
#include "runtime/templates/Template.h"

#include <algorithm>

namespace App {

REGISTER_SERVICE(App, PopupManager, IPopupManager, IActivePopup, IPopupVisibilityEvents, IPopupDimmer, IPopupsCamera,
                 ILoadingPopups)

void PopupManager::Initialize() {
    _view = PrefabFactory::Create<PopupView>("Popups/PopupView");
    Scene::KeepAlive(_view->Object());
}

void PopupManager::Dispose() {
    // Loads end before the view goes, as Create puts what arrives into its container.
    _popupLoader.EndOwned();
    if (_view) _view->Object().DestroyNow();
}

// --- a popup comes

void PopupManager::ShowPopup(std::string_view popup, std::shared_ptr<PopupSettings> settings) {
    if (!settings) settings = std::make_shared<PopupSettings>();
    // The list holds weak pointers: a message lasts at most as long as a load or a popup still has
    // its settings.
    std::erase_if(_messages, [](auto& message) { return message.expired(); });
    if (!settings->Message().empty()) _messages.push_back(settings);
    _popupLoader.Load(
        popup, [this, settings](const Template& original) { Create(original, settings); },
        [settings] {
            if (settings->OnHide) settings->OnHide();
        });
}

void PopupManager::Create(const Template& original, std::shared_ptr<PopupSettings> settings) {
    SceneObject& object = Instantiate(original, {_view->Container.Get()});
    // Inactive before Init, so that a Hide from OnLoaded ends at once, without sound or animation.
    object.SetActive(false);
    auto* popup = object.Get<Popup>();
    if (!popup) throw std::logic_error(original.Key() + " is no popup");
    _view->SetCameraToObject(object);
    popup->Init(settings);
    if (popup->IsHiding()) return; // it has nothing to show
    popup->OnHide.Subscribe(*this, [this, popup] { OnHidden(*popup); });
    // Who closes it and fails again is told so again.
    popup->IsVisible.Skip(1).WhereEquals(false).Subscribe(*this, [this, said = std::weak_ptr(settings)] {
        std::erase_if(_messages, [&](auto& message) { return message.lock() == said.lock(); });
    });
    // Place goes on only for a popup it finds here, and OnHidden removes it, so one hidden while
    // the presenter waits does not come.
    _held.emplace_back(popup);
    auto place = Bound(*popup, [this, popup, settings] { Place(*popup, *settings); });
    if (settings->ForceDefaultPresenter || !_popupPresenter)
        Guarded(popup, "Show", place);
    else
        Guarded(popup, "the presenter", [&] { _popupPresenter(*popup, place); });
}

void PopupManager::Place(Popup& popup, const PopupSettings& settings) {
    if (std::erase(_held, &popup) == 0) return; // hidden before its turn
    // Both run before the popup joins _popups, so it does not hide itself.
    if (settings.HideActivePopup) HideActivePopup();
    if (settings.HideOtherPopups) HideAll();
    const bool isBehind = settings.PopupOrder == PopupOrder::BehindOfOpenPopup;
    // With A before B open, C on top gives C, A, B, and C behind gives A, B, C. A separate one is
    // not listed, so GetPopup does not find it.
    if (settings.PopupOrder != PopupOrder::SeparatePopup)
        _popups.insert(isBehind ? _popups.end() : _popups.begin(), &popup);
    // Tells a popup that hid from one whose object was just destroyed; the latter never reaches
    // OnHidden, so BringUpNext has to clean the lists.
    const auto hidden = std::make_shared<bool>(false);
    popup.OnHide.Subscribe(*this, [hidden] { *hidden = true; });
    When(
        *this, [shown = Ref(&popup), hidden] { return !shown || *hidden; },
        [this, hidden] {
            if (!*hidden) BringUpNext(); // destroyed without a word
        });
    if (isBehind && GetPopup() != &popup) {
        _held.emplace_back(&popup); // now by those before it
        // Only waits; BringUpNext does the showing once the popup is first.
        WhenFree(popup, popup.Class().Name(), Bound(popup, [this, &popup] { return FirstBefore(popup); }), [] {});
        return;
    }

    // The sibling order comes first, since the dimmer takes its place from the popup's index.
    popup.Object().SetAsLastSibling();
    _view->MoveDimmerBehind(popup.Object());
    ShowDimmer(popup.HasDimmer());
    _view->Dimmer->SetColor(_view->Dimmer->GetColor().WithAlpha(popup.DimmerAlpha()));
    popup.Show();
    _activePopup = &popup;
    OnPopupShow.Execute(&popup);
}

std::string_view PopupManager::FirstBefore(const Popup& popup) const {
    const Popup* first = GetPopup();
    return first && first != &popup ? first->Class().Name() : std::string_view();
}

// --- and goes

void PopupManager::OnHidden(Popup& popup) {
    // One still in _held was never announced by OnPopupShow, so its end is not announced either.
    const bool wasShown = std::erase(_held, &popup) == 0;
    if (auto place = std::find(_popups.begin(), _popups.end(), &popup); place != _popups.end()) _popups.erase(place);
    BringUpNext();
    if (ActivePopup() == &popup) _activePopup = nullptr;
    if (popup.DestroyAfterHide() && popup.UnloadAfterHide()) _popupLoader.Unload(popup.Class().Name());
    if (wasShown) OnPopupHide.Execute(&popup);
}

void PopupManager::BringUpNext() {
    std::erase(_popups, nullptr);
    std::erase(_held, nullptr);
    Popup* next = GetPopup();
    ShowDimmer(next && next->HasDimmer());
    if (!next) return;
    _view->MoveDimmerBehind(next->Object());
    // During HideAll a popup waiting behind must not come up just to be hidden next.
    if (next->Object().IsActiveInHierarchy() || next->IsHiding() || _isHidingAll) return;
    next->Show();
    if (std::erase(_held, next) > 0) OnPopupShow.Execute(next);
}

void PopupManager::HidePopup(std::string_view popup) {
    if (Popup* found = GetPopup(popup))
        found->Hide();
    else if (Popup* held = Find(_held, popup))
        held->Hide();
    else
        _popupLoader.Cancel(popup);
}

void PopupManager::HideAll() {
    // The old value is restored, so a HideAll nested in another does not lift the outer one's hold
    // early.
    const bool wasHidingAll = std::exchange(_isHidingAll, true);
    // Works on a copy, as a Hide without animation erases from _popups within the call.
    for (auto& popup : std::vector(_popups))
        if (popup) Guarded(popup.Get(), "Hide", [&] { popup->Hide(); });
    _isHidingAll = wasHidingAll;
    if (GetPopup()) BringUpNext(); // one that came meanwhile
}

void PopupManager::HideActivePopup() {
    if (_activePopup) _activePopup->Hide();
}

// --- what is there

Popup* PopupManager::Find(const std::vector<Ref<Popup>>& popups, std::string_view name) {
    for (auto& popup : popups)
        if (popup && (name.empty() || popup->Class().Name() == name)) return popup.Get();
    return nullptr;
}

bool PopupManager::IsProcessingPopup(std::string_view popup, std::string_view message) const {
    if (!message.empty())
        return std::ranges::any_of(_messages, [message](auto& asked) {
            const auto settings = asked.lock();
            return settings && settings->Message() == message;
        });
    // Asks for the active one apart, as a separate popup is not in _popups.
    return (_activePopup && _activePopup->Class().Name() == popup) || GetPopup(popup) || Find(_held, popup) ||
           HasLoadingPopup(popup);
}

bool PopupManager::HasLoadingPopup(std::string_view popup) const {
    return popup.empty() ? !_popupLoader.LoadingPopups().empty() : _popupLoader.IsLoading(popup);
}

void PopupManager::SetDimmerActive(bool active) {
    ShowDimmer(active || (_activePopup && _activePopup->HasDimmer()));
}

}
