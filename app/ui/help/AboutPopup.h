// The player's id, the game's version, the legal pages, and the way to delete the account.
#pragma once

#include "app/ui/popups/Popup.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"

namespace App {

struct IClientsManager;
class IServerConnection;

class AboutPopup : public Popup {
private:
    void Start() override;
    std::string PlayerId() const;

    void OpenTerms();
    void OpenPrivacyPolicy();
    void OpenResponsibleGaming();
    void DeleteAccount();
    void CopyUserId();

    Injected<IPopupManager> _popupManager;
    Injected<IClientsManager> _clientsManager;
    Injected<IServerConnection> _connection;
    Ref<Text> m_UserID, m_Version;
    Ref<CanvasGroup> m_Tooltip; // says that the id is copied
};

}
