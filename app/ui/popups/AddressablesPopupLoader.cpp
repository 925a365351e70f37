/*
 * Fetches a popup's template in a coroutine and hands it to one of two callbacks. The list of
 * names is the shared state: Load adds an entry, and Cancel removes one, both for a caller and at
 * the end of LoadTemplate. A missing entry after the wait tells LoadTemplate to stop.
 */
#include "app/ui/popups/AddressablesPopupLoader.h"

#include "runtime/core/Routine.h"
#include "runtime/templates/Template.h"

#include <algorithm>

namespace App {

namespace {

constexpr double TimeWithoutCrown = 1;

}

bool AddressablesPopupLoader::IsLoading(std::string_view popup) const {
    return std::find(_loadingPopups.begin(), _loadingPopups.end(), popup) != _loadingPopups.end();
}

void AddressablesPopupLoader::Load(std::string_view popup, Completion onLoaded, std::function<void()> onFailed) {
    _loadingPopups.emplace_back(popup);
    // The name is copied, since the coroutine may outlive the caller's view of it.
    StartRoutine(*this, LoadTemplate(std::string(popup), std::move(onLoaded), std::move(onFailed)));
}

Routine AddressablesPopupLoader::LoadTemplate(std::string popup, Completion onLoaded, std::function<void()> onFailed) {
    const std::string source = "AddressablesPopupLoader Load " + popup;
    bool hasCrown = false;
    TimerHandle patience = After(*this, TimeWithoutCrown, [&] {
        hasCrown = true;
        _loadingManager->DisplayCrownLoading(source);
        _addressablesManager->ShowDownload(popup);
    });
    Asset<Template> loaded;
    try {
        loaded = co_await _addressablesManager->GetPopupAsset(popup);
    } catch (const AsyncError& error) {
        Log::Error("the popup {} cannot be loaded: {}", popup, error.what());
    }
    // Has to stop before the locals go that its callback holds by reference.
    patience.Stop();
    if (hasCrown) _loadingManager->RemoveCrownLoading(source);
    // Two loads of one popup and one Cancel leave one entry: the first to finish uses it, the
    // second ends silently.
    if (!IsLoading(popup)) co_return;
    // The entry stays while onLoaded runs, so the popup counts as loading until then.
    const bool isUsed = loaded && Guarded(this, popup, [&] { onLoaded(*loaded); });
    Cancel(popup);
    if (!isUsed) onFailed();
}

void AddressablesPopupLoader::Cancel(std::string_view popup) {
    auto load = std::find(_loadingPopups.begin(), _loadingPopups.end(), popup);
    if (load != _loadingPopups.end()) _loadingPopups.erase(load);
}

void AddressablesPopupLoader::Unload(std::string_view popup) {
    After(*this, 0, [this, popup = std::string(popup)] {
        if (!_popupManager->IsProcessingPopup(popup)) _addressablesManager->ReleasePopupAsset(popup);
    });
}

}
