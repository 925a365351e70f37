/*
 * Declares the manager that listens to the connection state and settles the open machine and the
 * profile after a reconnection. The popups are left to the lost handler, which callers reach
 * through this class.
 */
#pragma once

#include "app/features/ftue/IFtueManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

namespace App {

class ConnectionManager : public IConnectionManager, public IInitializable, public Owner {
public:
    void Initialize() override;
    IConnectionLostHandler& LostHandler() override { return *_lostHandler; }

private:
    void OnConnectionChange(ConnectionState state);
    void CheckState();
    void RejoinMachine();
    void CleanAfterReconnection();
    void RefreshProfile();

    SerialSubscription _afterLogin; // what becomes of the open machine
    // A separate owner for the delayed request and the subscription that cancels it, so both can
    // be ended together without touching the manager's own subscription to the connection state.
    Owner _profileRefresh;
    Injected<IConnectionLostHandler> _lostHandler;
    Injected<SmartfoxConnectionState> _state;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IFtueManager> _ftueManager;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<ProfileDataResponse>> _profileResponses;
};

}
