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
    const auto own = std::dynamic_pointer_cast<Settings>(settings);
    if (!own) return;
    m_PopupContent->SetText(own->PopupContent);
    m_ButtonText->SetText(own->ButtonText);
    m_PlayerID->SetText(own->UserID.empty() ? "" : "p:" + own->UserID);
}

void OopsPopup::ButtonClick() {
    _slotMachineManager->CloseMachine().Execute();
    ClosePopup();
}

void OopsPopup::ContactSupport() {
    OV_SessionUtils::ContactSupport(_serverEnvironmentInfo->GetCurrentSupportPageUrl(), _connection->SupportId());
}

namespace {

const ViewSample sample("OopsPopup", [](Container& services) {
    auto settings = std::make_shared<OopsPopup::Settings>();
    settings->PopupContent = "Looks like something went wrong.\nPlease try entering the slot again.";
    settings->ButtonText = "TRY AGAIN";
    settings->UserID = "1048576";
    services.Resolve<IPopupManager>().ShowPopup("OopsPopup", settings);
});

}

}
