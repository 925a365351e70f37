/*
 * Reports to analytics that an update notice was shown or its button pressed, and opens the store
 * on a press. The forced notice does this itself; the soft one hands its start to a SoftUpdate
 * view, whose animation then calls back for the fireworks and for the end.
 */
#include "app/ui/dialogs/UpdatePopups.h"

#include "app/core/config/AppConfig.h"
#include "app/core/config/ClientsManager.h"
#include "app/net/analytics/IBIManager.h"
#include "runtime/device/Device.h"

namespace App {

namespace {

using enum IBIManager::TriggerType;

constexpr std::string_view IntroParameter = "soft";

void Report(IBIManager* analytics, std::string_view action, IBIManager::TriggerType type) {
    if (analytics) analytics->SendBIEvent(action, "", type, false);
}

}

EXPOSE(ForceUpdatePopup, Popup, UpdateButtonClick)
EXPOSE(SoftUpdatePopup, Popup, _view)
EXPOSE(SoftUpdate, Component, richSpineAnim, fireworksParticle, _onHidden, OpenStoreUpdate, PlayRichAnim,
       InvokeOnHidden)
ANIMATION_NEEDS(SoftUpdate, "", Parameter(IntroParameter), Call("PlayRichAnim"), Call("InvokeOnHidden"))

void ForceUpdatePopup::Start() {
    Report(_biManager.Get(), BiCommands::ForceUpdatePopup, TRIGGER_TYPE_AUTOMATIC);
}

void ForceUpdatePopup::UpdateButtonClick() {
    Report(_biManager.Get(), BiCommands::ForceUpdateClick, TRIGGER_TYPE_USER);
    if (auto client = _clientsManager->Current) Device::OpenUrl(client->StoreUrl());
}

// Only the parameter is set here; PlayRichAnim and InvokeOnHidden are left for the animation to
// call.
void SoftUpdate::StartIntroAnim() {
    Report(_biManager.Get(), BiCommands::SoftUpdateOpen, TRIGGER_TYPE_AUTOMATIC);
    Get<Animator>()->SetInt(IntroParameter, 1);
}

void SoftUpdate::PlayRichAnim() {
    fireworksParticle->SetActive(true);
    richSpineAnim->Queue(0, "animation", false);
}

void SoftUpdate::OpenStoreUpdate() {
    Report(_biManager.Get(), BiCommands::SoftUpdateClick, TRIGGER_TYPE_USER);
    // A configured store page wins over the current client's; with neither, the press is reported
    // but nothing opens.
    if (!AppConfig::StorePage.empty())
        Device::OpenUrl(std::string(AppConfig::StorePage));
    else if (auto client = _clientsManager->Current)
        Device::OpenUrl(client->StoreUrl());
}

}
