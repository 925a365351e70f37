// What follows a tap on an offer. It outlives the store's screen, which may be closed by force in the middle.
#pragma once

#include "app/net/models/StoreResponses.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class FloatingBalanceManager;
class IActivePopup;
class ICrmManager;
class IPlayerProfileManager;
class IPopupManager;
class IPurchaseManager;
class IRequestService;

class StoreCheckout : public Owner {
public:
    void Buy(const StoreDataResponse_Offer& offer, std::function<void(bool)> onResult);
    // Once popups have left the player alone for a moment. A second call replaces the first.
    void RefreshServerData();

private:
    void Celebrate(const StoreDataResponse_Offer& offer);
    Routine RefreshWhenCalm();
    bool IsCalm() const;

    Injected<IPurchaseManager> _purchaseManager;
    Injected<IPopupManager> _popupManager;
    Injected<IActivePopup> _activePopup;
    Injected<ICrmManager> _crmManager;
    Injected<IPlayerProfileManager> _profileManager;
    Injected<IRequestService> _requestService;
    Injected<FloatingBalanceManager> _floatingBalance;
    RoutineHandle _refresh;
};

}
