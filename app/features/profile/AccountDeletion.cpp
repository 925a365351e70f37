// The end of an account: on the server, on the device, and then of the app.
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/AnswerWait.h"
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
        if (!IsVisible.Value() || _hearing.IsRunning()) return;
        if (!_connectionState->IsOnline()) return TellThatNothingIsDeleted();
        // One that has died without a word still looks connected.
        _hearing.Begin([this] { TellThatNothingIsDeleted(); });
        _connection->OnServerExtensionReceived().Subscribe(_hearing, [this](const ServerClient::Message& answer) {
            if (answer.command == ServerCommands::GetUserProfile) DeleteNow();
        });
        _requestService->SendExtensionRequest(ServerCommands::GetUserProfile);
    }

private:
    // The request would be lost, and with the device's data the only way back to the account.
    void TellThatNothingIsDeleted() {
        _hearing.End();
        if (!IsVisible.Value()) return;
        ClosePopup();
        _popupManager->ShowNote("NOT DELETED", "We can't reach the server. Please try again when you're connected.");
    }
    void DeleteNow() {
        _hearing.End();
        if (!IsVisible.Value()) return; // the player has thought better of it
        ClosePopup();
        _requestService->SendExtensionRequest(ServerCommands::DeleteUserAccount);
        _connection->NeverSignInAgain(); // a reconnection would make a new account, and note it here
        ForgetPlayer();
        Assets::ClearDownloaded();
        _popupManager->ShowPopup("ConfirmAppClosingPopup");
    }

    AnswerWait _hearing; // of the server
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
