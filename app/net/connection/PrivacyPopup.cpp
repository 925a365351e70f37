#include "app/net/connection/PrivacyPopup.h"

#include "app/core/config/ClientsManager.h"
#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/net/analytics/IBIManager.h"
#include "runtime/device/Device.h"
#include "runtime/templates/AnimationNeeds.h"

namespace App {

namespace {

constexpr std::string_view OpenCurtainsTrigger = "open_curtains";
constexpr std::string_view PrivacyPopupOpen = "privacy.popup.open", PrivacyPopupConfirm = "privacy.popup.click";

}

EXPOSE(PrivacyPopup, Popup, _animator, OnPositiveButtonClick, PrivacyPolicyButtonClick, TermsOfUseButtonClick,
       OnCurtainsOpened)
ANIMATION_NEEDS(PrivacyPopup, "_animator", Trigger(OpenCurtainsTrigger), Call("OnCurtainsOpened"))

void PrivacyPopup::Start() {
    _biManager->SendBIEvent(PrivacyPopupOpen, "");
}

void PrivacyPopup::OnPositiveButtonClick() {
    _biManager->SendBIEvent(PrivacyPopupConfirm, "", "", IBIManager::TriggerType::TRIGGER_TYPE_USER);
    EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
    if (std::exchange(_approved, true)) return;
    PrivacyApproved.OnNext(true);
    _animator->SetTrigger(OpenCurtainsTrigger);
}

void PrivacyPopup::PrivacyPolicyButtonClick() {
    if (auto client = _clientsManager->Current) Device::OpenUrl(client->PrivacyPolicyUrl);
}

void PrivacyPopup::TermsOfUseButtonClick() {
    if (auto client = _clientsManager->Current) Device::OpenUrl(client->TermsUrl);
}

}
