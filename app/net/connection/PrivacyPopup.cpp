/*
 * Runs the buttons of the terms popup. Agreeing raises PrivacyApproved and triggers the curtain
 * animation, which calls OnCurtainsOpened to close the popup.
 */
#include "app/net/connection/PrivacyPopup.h"

#include "app/core/config/ClientsManager.h"
#include "app/net/analytics/IBIManager.h"
#include "runtime/device/Device.h"
#include "runtime/templates/AnimationNeeds.h"

namespace App {

namespace {

constexpr std::string_view OpenCurtainsTrigger = "open_curtains";

}

EXPOSE(PrivacyPopup, Popup, _animator, OnPositiveButtonClick, PrivacyPolicyButtonClick, TermsOfUseButtonClick,
       OnCurtainsOpened)
ANIMATION_NEEDS(PrivacyPopup, "_animator", Trigger(OpenCurtainsTrigger), Call("OnCurtainsOpened"))

void PrivacyPopup::Start() {
    _biManager->SendBIEvent(BiCommands::PrivacyPopupOpen);
}

void PrivacyPopup::OnPositiveButtonClick() {
    _biManager->SendUserEvent(BiCommands::PrivacyPopupConfirm);
    // The button can be pressed again while the curtains open; approval and animation must still
    // happen once.
    if (std::exchange(_approved, true)) return;
    PrivacyApproved.OnNext(true);
    _animator->SetTrigger(OpenCurtainsTrigger);
}

void PrivacyPopup::PrivacyPolicyButtonClick() {
    // The address belongs to the current client, so without one the press does nothing.
    if (auto client = _clientsManager->Current) Device::OpenUrl(client->PrivacyPolicyUrl);
}

void PrivacyPopup::TermsOfUseButtonClick() {
    if (auto client = _clientsManager->Current) Device::OpenUrl(client->TermsUrl);
}

}
