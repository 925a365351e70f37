/*
 * Fills in the id and version when the popup starts, and answers its buttons by opening a page,
 * moving on to account deletion or copying the id. The label and the clipboard both take the id
 * from PlayerId, so what the player reads is what gets pasted.
 */
#include "app/ui/help/AboutPopup.h"

#include "app/core/config/AppConfig.h"
#include "app/core/config/ClientsManager.h"
#include "app/net/connection/IServerConnection.h"
#include "runtime/device/Device.h"

namespace App {

EXPOSE(AboutPopup, Popup, m_UserID, m_Version, m_Tooltip, OpenTerms, OpenPrivacyPolicy, OpenResponsibleGaming,
       DeleteAccount, CopyUserId)

namespace {

constexpr float TooltipDisplayTime = 3, TooltipHideTime = 0.7f;

}

void AboutPopup::Start() {
    m_UserID->SetText("User ID: " + PlayerId());
    m_Version->SetText(fmt::format("Version {}", AppConfig::AppVersion));
}

std::string AboutPopup::PlayerId() const {
    return fmt::format("p:{}", _connection->SupportId());
}

void AboutPopup::OpenTerms() {
    Device::OpenUrl(_clientsManager->Current->TermsUrl);
}

void AboutPopup::OpenPrivacyPolicy() {
    Device::OpenUrl(_clientsManager->Current->PrivacyPolicyUrl);
}

void AboutPopup::OpenResponsibleGaming() {
    Device::OpenUrl(_clientsManager->Current->ResponsibleGamingUrl);
}

void AboutPopup::DeleteAccount() {
    ClosePopup();
    _popupManager->ShowPopup("DeleteAccountPopup");
}

void AboutPopup::CopyUserId() {
    SceneObject& tooltip = m_Tooltip->Object();
    // A tooltip still in sight ignores further taps, so no second fade starts over the first; it
    // is ready again after 3 + 0.7 = 3.7 seconds.
    if (tooltip.IsActive()) return;
    Device::SetClipboard(PlayerId());
    // The last fade left it at zero.
    m_Tooltip->SetAlpha(1);
    tooltip.SetActive(true);
    Tween::Fade(*m_Tooltip, 0, TooltipHideTime)
        .SetEase(Ease::Linear)
        .SetDelay(TooltipDisplayTime)
        .OnComplete([&tooltip] { tooltip.SetActive(false); });
}

}
