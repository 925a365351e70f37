// Those who watch purchases and never change them.
#pragma once

#include "app/features/purchases/PurchaseEvents.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/IServerConnection.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/streams/Container.h"

namespace App {

class PurchaseLogger : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    Injected<PurchaseEvents> _events;
};

class PurchaseBI : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void Send(std::string_view action);

    Injected<PurchaseEvents> _events;
    Injected<IBIManager> _biManager;
};

// Tells the player how the purchase stands, and keeps their seat at the machine meanwhile.
class PurchaseUIHelper : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void ShowProgress();
    void EndProgress();
    void OnFail();
    void OnVerdict(const PurchaseVerificationCompletedEventArgs& verdict);
    void OnOverdue(const std::string& key);
    void TellOfLatePack();

    Injected<PurchaseEvents> _events;
    Injected<IPopupManager> _popupManager;
    Injected<IServerConnection> _connection;
    Injected<Turns> _turns;
    std::set<std::string> _awaited; // keys of which the seller thanks by itself
};

}
