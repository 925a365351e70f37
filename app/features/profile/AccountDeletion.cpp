// The end of an account: on the server, on the device, and then of the app.
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/popups/Popup.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/templates/Expose.h"

namespace App {

class DeleteAccountPopup : public Popup {
public:
    void DeleteAccount() {
        if (!IsVisible.Value()) return;
        ClosePopup();
        if (!_connectionState->IsConnected() || !_connectionState->IsLoggedIn()) return Refuse();
        _requestService->SendExtensionRequest("DELETE_USER_ACCOUNT");
        _connection->NeverSignInAgain(); // a reconnection would make a new account, and note it here
        Settings::DeleteEverything();
        Assets::ClearDownloaded();
        _popupManager->ShowPopup("ConfirmAppClosingPopup");
    }

private:
    // The request would be lost, and with the device's data the only way back to the account.
    void Refuse() {
        auto settings = std::make_shared<GenericPopupSettings>();
        settings->Title = "NOT DELETED";
        settings->Content = "We cannot reach the server. Please try again when you are connected.";
        settings->OkButtonText = "OK";
        settings->ForceDefaultPresenter = true;
        _popupManager->ShowPopup("GenericPopup", settings);
    }

    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<IRequestService> _requestService;
    Injected<IPopupManager> _popupManager;
};
EXPOSE(DeleteAccountPopup, Popup, DeleteAccount)

class ConfirmAppClosingPopup : public Popup {
public:
    void KillApp() {
        Settings::DeleteEverything(); // what was noted while this was read
        Device::Quit();
    }
};
EXPOSE(ConfirmAppClosingPopup, Popup, KillApp)

const ViewSample deleteAccountSample("DeleteAccountPopup", [](Container& services) {
    services.Resolve<IPopupManager>().ShowPopup("DeleteAccountPopup");
});

}
