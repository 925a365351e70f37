// The end of an account: on the server, on the device, and then of the app.
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/ViewSample.h"
#include "app/ui/popups/Popup.h"
#include "runtime/core/LogFiles.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/templates/Expose.h"

namespace App {

namespace {

// Also the log, which has what the server has told of the player.
void ForgetPlayer() {
    Settings::DeleteEverything();
    Log::ClearFiles();
}

}

class DeleteAccountPopup : public Popup {
public:
    void DeleteAccount() {
        if (!IsVisible.Value()) return;
        ClosePopup();
        // The request would be lost, and with the device's data the only way back to the account.
        if (!_connectionState->IsConnected() || !_connectionState->IsLoggedIn())
            return _popupManager->ShowNote("NOT DELETED",
                                           "We can't reach the server. Please try again when you're connected.");
        _requestService->SendExtensionRequest(ServerCommands::DeleteUserAccount);
        _connection->NeverSignInAgain(); // a reconnection would make a new account, and note it here
        ForgetPlayer();
        Assets::ClearDownloaded();
        _popupManager->ShowPopup("ConfirmAppClosingPopup");
    }

private:
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<IRequestService> _requestService;
    Injected<IPopupManager> _popupManager;
};
EXPOSE(DeleteAccountPopup, Popup, DeleteAccount)

class ConfirmAppClosingPopup : public Popup {
public:
    void KillApp() {
        ForgetPlayer(); // what was noted while this was read
        Device::Quit();
    }
};
EXPOSE(ConfirmAppClosingPopup, Popup, KillApp)

const ViewSample deleteAccountSample("DeleteAccountPopup", [](Container& services) {
    services.Resolve<IPopupManager>().ShowPopup("DeleteAccountPopup");
});

}
