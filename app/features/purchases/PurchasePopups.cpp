// The two small popups of a purchase.
#include "app/features/purchases/PurchaseResponses.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/popups/Popup.h"
#include "runtime/streams/Container.h"
#include "runtime/templates/Expose.h"

namespace App {

// Stands until the server has answered.
class PurchaseInProgressPopup : public Popup {
public:
    void Init(std::shared_ptr<PopupSettings> settings) override;

private:
    // Starts the countdown that closes the popup if a lost connection has taken the answer with
    // it.
    void GiveUpAfterReconnection();

    Injected<IResponseService<VerifyPurchasingResponse>> _verifyResponses;
    Injected<IConnectionManager> _connectionManager;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<IActivePopup> _activePopup;
    Ref<SceneObject> _dimmer;
};
EXPOSE(PurchaseInProgressPopup, Popup, _dimmer)

class PurchaseCanceledPopup : public Popup {
public:
    void OnOkButtonClick() { ClosePopup(); }
};
EXPOSE(PurchaseCanceledPopup, Popup, OnOkButtonClick)

namespace {

// Counted from the moment the connection is back, not from its loss.
constexpr double PatienceAfterReconnection = 15; // seconds

}

void PurchaseInProgressPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(std::move(settings));
    // Decided once, as the popup opens.
    _dimmer->SetActive(_activePopup->IsActivePopup());
    // Listens to the server's answers directly, not to PurchaseEvents. An answer without a
    // signature is no verdict, so the popup stays; PurchaseUIHelper may also close it from
    // outside.
    _verifyResponses->OnReceived()
        .Where([](auto& answer) { return !answer.Signature.empty(); })
        .Take(1)
        .Subscribe(*this, [this] { ClosePopup(); });
    _connectionState->CurrentConnectionState.WhereEquals(ConnectionState::Disconnected)
        .Subscribe(*this, &PurchaseInProgressPopup::GiveUpAfterReconnection);
}

void PurchaseInProgressPopup::GiveUpAfterReconnection() {
    // If the connection returns at second 8, the popup closes at second 23, unless something else
    // has closed it before.
    _connectionState->CurrentConnectionState.WhereEquals(ConnectionState::Connected).Take(1).Subscribe(*this, [this] {
        After(*this, PatienceAfterReconnection, [this] {
            // Set only when the patience has run out, since the verdict may have been lost and the
            // profile may be out of date.
            _connectionManager->UpdateProfileAfterConnecting = true;
            ClosePopup();
        });
    });
}

}
