// The end of every purchase, whoever sold it and whenever its verdict comes: the coins land, and whatever else it may
// have changed is asked for. What a seller shows beside that is its own, and it hears of it by PurchaseEvents.
#pragma once

#include "app/features/purchases/PurchaseEvents.h"
#include "app/features/purchases/PurchaseSuccessSettings.h"
#include "runtime/streams/Container.h"

namespace App {

class FloatingBalanceManager;
class IPlayerProfileManager;
class IRequestService;

class PurchaseEnding : public IInitializable, public Owner {
public:
    PurchaseEnding();
    ~PurchaseEnding() override;
    void Initialize() override;
    // Thanks for what was bought a moment ago, and pays its coins.
    void Celebrate(std::shared_ptr<PurchaseSuccessSettings> goods);

private:
    Injected<PurchaseEvents> _events;
    Injected<IPlayerProfileManager> _profileManager;
    Injected<IRequestService> _requestService;
    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IPopupManager> _popupManager;
};

}
