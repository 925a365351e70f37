/*
 * Shows one overlay for each distinct maintenance message and takes them all down when a login is
 * answered. A message gets its map entry before its overlay loads, so a repeat finds the entry and
 * stops; the load fills in the object later.
 */
#include "app/net/connection/UnderMaintenanceManager.h"

#include "app/core/start/Services.h"
#include "app/core/views/PrefabFactory.h"
#include "app/net/models/AccountResponses.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "runtime/text/Text.h"

namespace App {

REGISTER_SERVICE(App, UnderMaintenanceManager)

namespace {

constexpr std::string_view UnderMaintenenceResourcePath = "UnderMaintenenceOverlay";

}

void UnderMaintenanceManager::Initialize() {
    _responses->OnReceived().Subscribe(*this, &UnderMaintenanceManager::InstantiateOverlay);
    _logins->OnReceived().Subscribe(*this, &UnderMaintenanceManager::RemoveOverlays);
}

void UnderMaintenanceManager::InstantiateOverlay(const UnderMaintananceResponse& response) {
    const auto [place, isNew] = _overlays.try_emplace(response.Message);
    if (!isNew) return; // the server says it once more
    // The callback keeps a reference to the map entry, which stays valid while others are added,
    // because std::map does not move its nodes.
    PrefabFactory::CreateAsync(_loading, UnderMaintenenceResourcePath, nullptr,
                               [&place = *place](SceneObject& overlay) {
                                   if (auto* text = overlay.GetInChildren<Text>(true)) text->SetText(place.first);
                                   Scene::KeepAlive(overlay);
                                   overlay.SetActive(true);
                                   place.second = &overlay;
                               });
}

void UnderMaintenanceManager::RemoveOverlays() {
    // Loads end first: their callbacks refer to entries that the exchange below takes away.
    _loading.EndOwned();
    for (auto& [message, overlay] : std::exchange(_overlays, {}))
        if (overlay) overlay->Destroy();
}

}
