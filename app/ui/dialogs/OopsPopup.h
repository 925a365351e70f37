// Something has failed: its button leaves the machine, and the support team is one tap away.
#pragma once

#include "app/ui/popups/Popup.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"

namespace App {

class IServerConnection;
class ISlotMachineManager;
class ServerEnvironmentInfo;

class OopsPopup : public Popup {
public:
    using Settings = OopsPopupSettings;

    void Init(std::shared_ptr<PopupSettings> settings) override;

private:
    void ButtonClick();
    void ContactSupport();

    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ServerEnvironmentInfo> _serverEnvironmentInfo;
    Injected<IServerConnection> _connection;
    Ref<Text> m_PopupContent, m_ButtonText, m_PlayerID;
};

}
