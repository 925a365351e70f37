/*
 * Shows an error with the player's number, and offers a way out of the machine and one to support.
 * The number comes from the connection, not from the settings, so it is there whoever opened the
 * popup.
 */
#include "app/ui/dialogs/OopsPopup.h"

#include "app/core/session/SessionUtils.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/connection/ServerEnvironmentInfo.h"
#include "app/ui/ViewSample.h"

namespace App {

EXPOSE(OopsPopup, Popup, m_PopupContent, m_ButtonText, m_PlayerID, ButtonClick, ContactSupport)

void OopsPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    const int64_t player = _connection->SupportId(); // none before the first login
    // Player 42 reads "p:42"; 0 leaves the field blank.
    m_PlayerID->SetText(player == 0 ? "" : fmt::format("p:{}", player));
    const auto own = std::dynamic_pointer_cast<Settings>(settings);
    // The number is already set by now, and the popup's own texts stay.
    if (!own) return;
    m_PopupContent->SetText(own->PopupContent);
    m_ButtonText->SetText(own->ButtonText);
}

void OopsPopup::ButtonClick() {
    // The machine is told to close first, then the popup goes.
    _slotMachineManager->CloseMachine().Execute();
    ClosePopup();
}

void OopsPopup::ContactSupport() {
    OV_SessionUtils::ContactSupport(_serverEnvironmentInfo->GetCurrentSupportPageUrl(), _connection->SupportId());
}

namespace {

const ViewSample sample("OopsPopup", [](Container& services) {
    services.Resolve<IPopupManager>().ShowOops("Looks like something went wrong.\nPlease try entering the slot again.",
                                               "TRY AGAIN");
});

}

}
