/*
 * Delays the reconnection popup by a configured interval, so that a short loss passes unseen, and
 * takes it back when the connection returns.
 */
#include "app/net/recovery/ConnectionLostHandler.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, ConnectionLostHandler, IConnectionLostHandler)

namespace {

constexpr std::string_view ReconnectionPopup = "ReconnectionPopup";

}

void ConnectionLostHandler::ShowReconnectionPopup() {
    if (_showTimer.IsRunning() || _isReconnecting.Value()) return; // one popup a loss
    auto show = [this] {
        _isReconnecting.Set(true);
        _popupManager->ShowPopup(ReconnectionPopup);
    };
    _showTimer = After(*this, _serverConfig->IntervalBeforeShowingReconnection, show, TimeKind::Real);
}

void ConnectionLostHandler::CloseReconnectionPopupIfNeeded() {
    // Stopped before anything else: a loss shorter than the interval must not bring up a popup
    // after the connection is back.
    _showTimer.Stop();
    if (_isReconnecting.Value()) _popupManager->HidePopup(ReconnectionPopup);
    _isReconnecting.Set(false);
}

void ConnectionLostHandler::ShowDoubleSessionPopup() {
    _popupManager->ShowOnce("DoubleSessionPopup");
}

}
