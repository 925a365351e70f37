#include "app/net/connection/UnderMaintenanceManager.h"

#include "app/core/views/PrefabFactory.h"
#include "app/net/models/AccountResponses.h"
#include "runtime/text/Text.h"

namespace App {

namespace {

constexpr std::string_view UnderMaintenenceResourcePath = "UnderMaintenenceOverlay";

}

void UnderMaintenanceManager::Initialize() {
    _responses->OnReceived().Subscribe(*this, &UnderMaintenanceManager::InstantiateOverlay);
}

void UnderMaintenanceManager::InstantiateOverlay(const UnderMaintananceResponse& response) {
    PrefabFactory::CreateAsync(*this, UnderMaintenenceResourcePath, nullptr,
                               [message = response.Message](SceneObject& overlay) {
                                   if (auto* text = overlay.GetInChildren<Text>(true)) text->SetText(message);
                                   Scene::KeepAlive(overlay);
                                   overlay.SetActive(true);
                               });
}

}
