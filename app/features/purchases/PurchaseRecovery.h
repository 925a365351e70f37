// Keeps every paid purchase in the protected settings until the server's verdict, and sends it again after each login.
#pragma once

#include "app/features/purchases/PurchaseEvents.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "runtime/streams/Container.h"

namespace App {

class PurchaseRecovery : public IInitializable, public Owner {
public:
    void Initialize() override;

    // The callback runs when the store has answered, however; at once while there is no store.
    void RestoreApplePurchases(std::function<void()> callback);

private:
    void Keep(const PurchaseProcessingEventArgs& purchase);
    void Replay();

    Injected<PurchaseEvents> _events;
    Injected<SmartfoxConnectionState> _connectionState;
    Store* _store = nullptr;
};

}
