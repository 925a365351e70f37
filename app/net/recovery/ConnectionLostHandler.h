/*
 * Holds the state of one connection loss: a running timer means the loss is known but not yet
 * shown, and a true flag means the popup has been shown.
 */
#pragma once

#include "app/core/config/Configs.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class ConnectionLostHandler : public IConnectionLostHandler, public Owner {
public:
    const Property<bool>& IsReconnecting() const override { return _isReconnecting; }
    void ShowReconnectionPopup() override;
    void CloseReconnectionPopupIfNeeded() override;
    void ShowDoubleSessionPopup() override;

private:
    /* Turns true with the popup, not at the loss itself. */
    Property<bool> _isReconnecting;
    TimerHandle _showTimer;
    Injected<IPopupManager> _popupManager;
    Injected<ServerConfig> _serverConfig;
};

}
